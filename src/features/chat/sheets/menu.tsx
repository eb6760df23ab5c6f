import { StyleSheet, Text } from 'react-native';
import type { SheetProps } from '@/foundation/ui/sheets';
import { colors, fonts, fs, space } from '@/foundation/ui/theme';
import type { OpenChat } from '../state/chatState';

/** What a menu shows for the value that is held while it is open. */
export type MenuOf<Held> = (chat: OpenChat, held: Held) => Pick<SheetProps, 'title' | 'header' | 'options'>;

/** Explains what the entries below it do. */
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
