import { setStringAsync } from 'expo-clipboard';
import { ActivityIndicator, ScrollView, StyleSheet, Text, View } from 'react-native';
import { RichText } from '@/bubbles/RichTextView';
import type { ChatPartProps } from '@/features/chat';
import { showAlert } from '@/foundation/alerts';
import { plainText } from '@/foundation/text/richText';
import { Icon } from '@/foundation/ui/icons/Icon';
import { Button, IconButton } from '@/foundation/ui/kit';
import { SheetWindow } from '@/foundation/ui/sheets';
import { colors, fonts, fs, space } from '@/foundation/ui/theme';
import { useLast } from '@/foundation/ui/useLast';
import { summaryOf } from './summary';

/** Shows the AI's summary of the chat's latest messages. */
export function SummaryWindow({ chat }: ChatPartProps) {
  const { t } = chat;
  const shown = summaryOf(chat);
  const held = shown.use();
  const summary = useLast(held);
  if (!summary) return null;
  const { text, count } = summary;
  const close = () => shown.set(null);
  const copy = () =>
    setStringAsync(plainText(text ?? '')).then(
      () => showAlert('', t.copied),
      () => {},
    );
  return (
    <SheetWindow
      visible={!!held}
      onClose={close}
      top={
        <View style={styles.top}>
          <Icon name="sparkle" size={20} color={colors.primary} />
          <Text role="heading" style={styles.title}>
            {t.aiSummaryOf(count)}
          </Text>
          <IconButton icon="close" label={t.close} onPress={close} />
        </View>
      }
    >
      <View style={styles.content}>
        {text === null ? (
          <ActivityIndicator color={colors.primary} style={styles.waiting} />
        ) : (
          <ScrollView style={styles.scroll}>
            <RichText text={text} style={styles.text} />
          </ScrollView>
        )}
        <Text style={styles.note}>{t.aiSummaryNote}</Text>
        {text !== null && <Button variant="ghost" label={t.copy} onPress={copy} />}
      </View>
    </SheetWindow>
  );
}

const styles = StyleSheet.create({
  top: { flexDirection: 'row', alignItems: 'center', gap: space(2), paddingStart: space(6), paddingEnd: space(3) },
  title: { flex: 1, fontFamily: fonts.bodyBold, fontSize: fs(17), lineHeight: fs(22), color: colors.ink },
  content: { flexShrink: 1, gap: space(3), paddingHorizontal: space(6), paddingVertical: space(2) },
  waiting: { marginVertical: space(8) },
  scroll: { flexGrow: 0, flexShrink: 1, maxHeight: 420 },
  text: { fontFamily: fonts.body, fontSize: fs(16), lineHeight: fs(24), color: colors.ink },
  note: { fontFamily: fonts.body, fontSize: fs(13), lineHeight: fs(18), color: colors.muted },
});
