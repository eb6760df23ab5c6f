import { StyleSheet, Text } from 'react-native';
import { showAlert } from '@/foundation/alerts';
import type { SheetProps } from '@/foundation/sheets';
import { colors, fonts, fs, space } from '@/foundation/theme';
import type { OpenChat } from '../chatState';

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

/** A change of the chat's settings that the backend makes; the screen follows it. */
export async function change({ room, t }: OpenChat, work: Promise<unknown>): Promise<void> {
  try {
    await work;
  } catch {
    showAlert('', t.actionFailed);
    return;
  }
  room.refreshDetails();
}
