import { StyleSheet, Text, View } from 'react-native';
import { Icon } from '@/foundation/icons/Icon';
import { IconButton } from '@/foundation/kit';
import { colors, fonts, fs, radius } from '@/foundation/theme';
import { previewOf } from '@/messages/previews';
import type { ChatPartProps } from '../chatState';
import type { ComposerCore } from './composerCore';
import { keepKeyboard } from './keepKeyboard';

/** Tells what the message answers, or which one is being edited. */
export function Banner({ chat, composer }: ChatPartProps & { composer: ComposerCore }) {
  const { t, state, hold, nameOf, messagesById } = chat;
  const edited = state.use(({ editingMessage }) => editingMessage);
  const target = state.use(({ replyTarget }) => replyTarget);
  const quote = state.use(({ privateQuote }) => privateQuote);

  const answered = () => {
    if (target) return { title: nameOf(target.sender_id), text: previewOf(target, t) };
    return quote && { title: quote.g ? `${quote.n} · ${quote.g}` : quote.n, text: quote.t };
  };
  const shown = edited
    ? { title: t.editMessage, text: previewOf(messagesById.get(edited.id) ?? edited, t) }
    : answered();
  if (!shown) return null;
  return (
    <View {...keepKeyboard} style={styles.banner}>
      <View style={styles.bar} />
      <Icon name={edited ? 'edit' : 'reply'} size={20} color={colors.primary} />
      <View style={styles.texts}>
        {!!shown.title && (
          <Text numberOfLines={1} style={styles.title}>
            {shown.title}
          </Text>
        )}
        <Text numberOfLines={1} style={styles.text}>
          {shown.text}
        </Text>
      </View>
      <IconButton
        icon="close"
        label={t.cancel}
        onPress={() => (edited ? composer.cancelEdit() : hold({ replyTarget: null, privateQuote: null }))}
      />
    </View>
  );
}

const styles = StyleSheet.create({
  banner: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 10,
    marginHorizontal: 8,
    marginTop: 8,
    borderRadius: radius.md,
    backgroundColor: colors.lineSoft,
    overflow: 'hidden',
  },
  bar: { alignSelf: 'stretch', width: 4, backgroundColor: colors.primary },
  texts: { flex: 1, minWidth: 0, paddingVertical: 7, gap: 1 },
  title: { fontFamily: fonts.bodyBold, fontSize: fs(13.5), color: colors.primary },
  text: { fontFamily: fonts.body, fontSize: fs(14), color: colors.inkSoft },
});
