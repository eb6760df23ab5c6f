/*
 * Describes the phone through Expo and React Native: fixed facts are read once at load, while
 * locales, clock and appearance are asked anew on each call. Missing values become an empty
 * string, zero or a default.
 */
import { nativeApplicationVersion, nativeBuildVersion } from 'expo-application';
import { manufacturer, modelName, osVersion, totalMemory } from 'expo-device';
import { getCalendars, getLocales } from 'expo-localization';
import { AccessibilityInfo, Appearance } from 'react-native';
import type { Device } from './types';

export const device: Device = {
  maker: manufacturer ?? '',
  model: modelName ?? '',
  systemVersion: osVersion ?? '',
  appVersion: nativeApplicationVersion ?? '',
  buildNumber: nativeBuildVersion ?? '',
  totalMemory: totalMemory ?? 0,
  knowsRegion: true,
  locales: () =>
    getLocales().map((locale) => ({
      language: locale.languageCode ?? 'en',
      region: locale.regionCode ?? '',
      tag: locale.languageTag,
    })),
  // Without an answer from the system, the 24-hour clock applies.
  uses24HourClock: () => getCalendars()[0].uses24hourClock ?? true,
  // An unknown scheme counts as light.
  prefersDark: () => Appearance.getColorScheme() === 'dark',
  setPageLanguage() {},
  setPageTheme() {},
  prefersReducedMotion: () => AccessibilityInfo.isReduceMotionEnabled(),
  // Callers must run the returned function to stop listening.
  onReducedMotion(listener) {
    const subscription = AccessibilityInfo.addEventListener('reduceMotionChanged', listener);
    return () => subscription.remove();
  },
};
