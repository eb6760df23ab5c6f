import { useState } from 'react';
import type { ModalProps } from 'react-native';
import { createStore } from '../stores/store';
import { HideBackContext } from './kit/IconButton';
import { MovingModal } from './MovingModal';
import { nameWindow } from './windowName';

/** From the mildest to the strictest. */
const RULES = ['free', 'covered', 'hidden'] as const;
type WindowRule = (typeof RULES)[number];

/**
 * What the app lock and the PIN check make of windows. The one that opened last stands on top, so under a cover those that are
 * open may stay, with all that was typed in them, and new ones wait. A call on a locked app and the PIN check have no cover:
 * there all of them go.
 */
const windowRule = createStore<WindowRule>('free');
const wanted = new Map<string, WindowRule>();

/** The strictest rule holds. */
export function ruleWindows(by: 'appLock' | 'pinCheck', rule: WindowRule): void {
  wanted.set(by, rule);
  const strictness = [...wanted.values()].map((one) => RULES.indexOf(one));
  windowRule.set(RULES[Math.max(...strictness)]!);
}

/** The window of a sheet, a viewer or a menu, for as long as it is mounted. It never shows what the app lock or the PIN check hides. */
export function AppWindow({ children, ...props }: Omit<ModalProps, 'visible'>) {
  const rule = windowRule.use();
  const [wasOpen, setWasOpen] = useState(rule === 'free');
  const isOpen = rule === 'free' || (rule === 'covered' && wasOpen);
  if (isOpen !== wasOpen) setWasOpen(isOpen);
  return isOpen ? (
    <MovingModal ref={nameWindow} {...props}>
      {/* The page below may stand beside its own menu, but a window always shows its way out. */}
      <HideBackContext value={false}>{children}</HideBackContext>
    </MovingModal>
  ) : null;
}
