import { useSyncExternalStore } from 'react';
import type { LayoutDirection } from './types';

const page = document.documentElement;
const isRightToLeft = () => page.dir === 'rtl';

const listeners = new Set<() => void>();
function subscribe(listener: () => void) {
  listeners.add(listener);
  return () => void listeners.delete(listener);
}

export const layoutDirection: LayoutDirection = {
  isRightToLeft,
  useRightToLeft: () => useSyncExternalStore(subscribe, isRightToLeft),
  setRightToLeft(on) {
    page.dir = on ? 'rtl' : 'ltr';
    for (const listener of listeners) listener();
    return false;
  },
  reloadApp: async () => window.location.reload(),
};
