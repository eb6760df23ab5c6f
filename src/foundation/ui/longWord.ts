import { useWindowDimensions } from 'react-native';
import { fs } from './theme';

/** Matches words that are too long for a quarter of a small phone's width. Cyrillic letters are wider. */
const TOO_LONG = /[^\s-]{12}|[\u0400-\u04ff]{9}/u;

export const hasLongWord = (label: string): boolean => TOO_LONG.test(label);

/** From this text size on, words would break in the usual columns. */
const LARGE_TEXT = 1.2;

/** The text size of the phone times that of the app. */
export const useTextScale = (): number => useWindowDimensions().fontScale * (fs(100) / 100);

export const useLargeText = (): boolean => useTextScale() > LARGE_TEXT;
