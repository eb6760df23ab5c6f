import { useState } from 'react';
import { Modal, type ModalProps } from 'react-native';
import { createStore } from '../stores/store';

/**
 * What the app lock makes of windows. The one that opened last stands on top, so under its cover those that are open may
 * stay, with all that was typed in them, and new ones wait. A call on a locked app has no cover: there all of them go.
 */
export const windowRule = createStore<'free' | 'covered' | 'hidden'>('free');

/** The window of a sheet, a viewer or a menu, for as long as it is mounted. It never shows what the app lock hides. */
export function AppWindow(props: Omit<ModalProps, 'visible'>) {
  const rule = windowRule.use();
  const [wasOpen, setWasOpen] = useState(rule === 'free');
  const isOpen = rule === 'free' || (rule === 'covered' && wasOpen);
  if (isOpen !== wasOpen) setWasOpen(isOpen);
  return isOpen ? <Modal {...props} /> : null;
}
