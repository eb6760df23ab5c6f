/** Styles shared by the rows of documents, audio files and contacts. */
import { StyleSheet } from 'react-native';
import { colors, fonts, fs } from '@/foundation/ui/theme';

const OWN = { color: colors.white, ground: 'rgba(255,255,255,0.2)', dim: 'rgba(255,255,255,0.42)' };
const OTHERS = { color: colors.primary, ground: colors.tint, dim: colors.line };

/** Colours of a file row: its icon, the icon's background, and the unplayed part of a recording. */
export const lookOf = (mine: boolean) => (mine ? OWN : OTHERS);

export const fileStyles = StyleSheet.create({
  row: { width: 252, maxWidth: '100%', flexDirection: 'row', alignItems: 'center', gap: 10, paddingVertical: 2 },
  pressed: { opacity: 0.75 },
  // Spreads the two lines, so that the second one is level with the time of the message.
  middle: { flex: 1, minWidth: 0, minHeight: 42, justifyContent: 'space-between' },
  // Names and sizes are mostly left-to-right text, but their boxes stay at the start of the row in every language.
  title: { alignSelf: 'flex-start', fontFamily: fonts.bodySemi, fontSize: fs(15), lineHeight: fs(20) },
  facts: { alignSelf: 'flex-start', fontFamily: fonts.bodyMedium, fontSize: fs(12), lineHeight: fs(16) },
});
