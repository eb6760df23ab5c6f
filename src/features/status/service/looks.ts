import type { TextStyle } from 'react-native';
import { fonts } from '@/foundation/ui/theme';

/** Backgrounds of text statuses; the first is the default. */
export const STATUS_BGS = [
  '#B2432A',
  '#1F4A3C',
  '#E9B44C',
  '#6B3FA0',
  '#1F5F8B',
  '#221812',
  '#9C2F5B',
  '#2E7D5B',
] as const;

/** Fonts of text statuses. An unknown index falls back to the first one. */
export const STATUS_FONTS: readonly TextStyle[] = [
  { fontFamily: fonts.display },
  { fontFamily: fonts.bodyBold },
  { fontFamily: fonts.body, fontStyle: 'italic' },
];

export const statusFont = (font?: number): TextStyle => STATUS_FONTS[font ?? 0] ?? STATUS_FONTS[0]!;
