/** Styles shared by bubbles and albums. */
import type { TextStyle, ViewStyle } from 'react-native';
import { colors, fonts, fs, highContrast, isDark, radius } from '@/foundation/ui/theme';
import { variants } from '@/foundation/ui/variants';
import { TEXT_SELECTION } from './marking';

/** Negative margins undo the list's padding, so that the tint of a selected row spans the screen. */
export const ROW = { marginHorizontal: -10, paddingHorizontal: 10, paddingVertical: 1.5 };
export const SELECTED = { backgroundColor: isDark ? 'rgba(233,180,76,0.22)' : 'rgba(178,67,42,0.14)' };
/** Marks a message that the user jumped to, or whose menu is open. */
export const HIGHLIGHTED = { opacity: 0.75 };

const others: ViewStyle = {
  borderBottomStartRadius: 6,
  backgroundColor: colors.bubbleTheirs,
  ...(highContrast
    ? { borderWidth: 1, borderColor: colors.line }
    : { boxShadow: isDark ? undefined : '0px 1px 0px rgba(74,58,49,0.1)' }),
};

export const frameOf = variants(
  (mine: boolean, bare: boolean, joined: boolean, ownColour: string): TextStyle => ({
    maxWidth: '82%',
    alignSelf: mine ? 'flex-end' : 'flex-start',
    paddingHorizontal: bare ? 0 : 12,
    paddingVertical: bare ? 2 : 7,
    borderRadius: radius.lg,
    cursor: 'auto',
    userSelect: TEXT_SELECTION,
    ...(!bare && (mine ? { borderBottomEndRadius: 6, backgroundColor: ownColour } : others)),
    ...(joined && (mine ? { borderTopEndRadius: 6 } : { borderTopStartRadius: 6 })),
  }),
);

/** Margins of the texts above a photo; the photo itself reaches the edges of the bubble. */
export const INSET = { marginHorizontal: 8, marginTop: 4 };

export const nameOf = variants(
  (color: string, aboveBox: boolean, onPhoto: boolean): TextStyle => ({
    alignSelf: 'flex-start',
    fontFamily: fonts.bodyBold,
    fontSize: fs(13.5),
    lineHeight: fs(18),
    marginBottom: aboveBox ? 4 : 1,
    color,
    ...(onPhoto && INSET),
  }),
);
