import { ScrollView, StyleSheet, Text, View } from 'react-native';
import { plainText } from '@/foundation/text/richText';
import { Button, IconButton } from '@/foundation/ui/kit';
import { SheetWindow } from '@/foundation/ui/sheets';
import { colors, fonts, fs, radius, space } from '@/foundation/ui/theme';
import { useLast } from '@/foundation/ui/useLast';
import { copy } from '../menus/messageActions';
import type { ChatPartProps } from '../state/chatState';

/** Shows the text of a message, so that the user can select parts of it. */
export function SelectText({ chat }: ChatPartProps) {
  const { t, state, hold } = chat;
  const held = state.use(({ selectTextMessage }) => selectTextMessage);
  const message = useLast(held);
  if (!message) return null;
  const close = () => hold({ selectTextMessage: null });
  const copyAll = () => {
    close();
    copy(chat, message);
  };
  return (
    <SheetWindow
      visible={!!held}
      onClose={close}
      top={
        <View style={styles.top}>
          <Text role="heading" style={styles.title}>
            {t.selectText}
          </Text>
          <IconButton icon="close" label={t.close} onPress={close} />
        </View>
      }
    >
      <View style={styles.content}>
        <Text style={styles.hint}>{t.selectTextHint}</Text>
        <ScrollView style={styles.box} contentContainerStyle={styles.inside}>
          <Text selectable style={styles.text}>
            {plainText(message.body)}
          </Text>
        </ScrollView>
        <Button label={t.copyAll} onPress={copyAll} />
      </View>
    </SheetWindow>
  );
}

const styles = StyleSheet.create({
  top: { flexDirection: 'row', alignItems: 'center', paddingStart: space(6), paddingEnd: space(3) },
  title: { flex: 1, fontFamily: fonts.bodyBold, fontSize: fs(18), color: colors.ink },
  content: { flexShrink: 1, gap: space(3), paddingHorizontal: space(6), paddingBottom: space(2) },
  hint: { fontFamily: fonts.body, fontSize: fs(14), lineHeight: fs(20), color: colors.muted },
  box: { flexGrow: 0, flexShrink: 1, maxHeight: 360, borderRadius: radius.md, backgroundColor: colors.lineSoft },
  inside: { padding: space(4) },
  text: { fontFamily: fonts.body, fontSize: fs(17), lineHeight: fs(25), color: colors.ink, userSelect: 'text' },
});
