import { reloadAppAsync } from 'expo';
import { I18nManager } from 'react-native';
import type { LayoutDirection } from './types';

export const layoutDirection: LayoutDirection = {
  isRightToLeft: () => I18nManager.isRTL,
  useRightToLeft: () => I18nManager.isRTL,
  setRightToLeft(on) {
    I18nManager.allowRTL(on);
    I18nManager.forceRTL(on);
    // As in the browser, `left` stays left. Styles that mirror with the language use `start` and `end`.
    I18nManager.swapLeftAndRightInRTL(false);
    return I18nManager.isRTL !== on;
  },
  reloadApp: () => reloadAppAsync(),
};
