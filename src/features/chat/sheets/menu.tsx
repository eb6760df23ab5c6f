import { StyleSheet, Text } from 'react-native';
import type { SheetProps } from '@/foundation/ui/sheets';
import { colors, fonts, fs, space } from '@/foundation/ui/theme';
import type { OpenChat } from '../state/chatState';

/** Builds the content of a menu from the value that keeps it open. */
export type MenuOf<Held> = (chat: OpenChat, held: Held) => Pick<SheetProps, 'title' | 'header' | 'options'>;

/** A text that explains the entries below it. */
export const Note = ({ text }: { text: string }) => <Text style={styles.note}>{text}</Text>;

const styles = StyleSheet.create({
  note: {
    paddingHorizontal: space(6),
    paddingBottom: space(2),
    fontFamily: fonts.body,
    fontSize: fs(14),
    lineHeight: fs(20),
    color: colors.muted,
  },
});
