import type { LayoutDirection } from './types';

export const layoutDirection: LayoutDirection = {
  isRightToLeft: () => document.documentElement.dir === 'rtl',
  setRightToLeft(on) {
    document.documentElement.dir = on ? 'rtl' : 'ltr';
    return false;
  },
  reloadApp: async () => window.location.reload(),
};
