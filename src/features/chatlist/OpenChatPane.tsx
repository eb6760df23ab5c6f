import { router, useIsFocused, useNavigation } from 'expo-router';
import { useEffect } from 'react';
import { StyleSheet, View } from 'react-native';
import { ChatScreen } from '@/features/chat';
import { Icon } from '@/foundation/ui/icons/Icon';
import { Body, Title } from '@/foundation/ui/kit';
import { useEscape } from '@/foundation/ui/sheets/escapeKey';
import { colors, fs, radius, space } from '@/foundation/ui/theme';
import { useI18n } from '@/i18n/engine';
import { smallText } from '@/i18n/smallText';
import { useChats } from '@/messaging/list/ChatsProvider';
import { besideList, setChatOpener } from '@/messaging/list/openChat';
import { backButton } from '@/platform/backButton';

const close = () => besideList.set(null);

/** The pane beside the chat list. While it is mounted, every chat opens here. */
export function OpenChatPane() {
  const { lang } = useI18n();
  const navigation = useNavigation();
  const chat = besideList.use();
  const { chats } = useChats();
  useEffect(() => {
    setChatOpener((id, params) => {
      besideList.set({ ...params, id });
      // The chat may have been opened from a screen that covers this one, such as the archive.
      if (!navigation.isFocused()) router.dismissTo('/chats');
    });
    return () => setChatOpener();
  }, [navigation]);
  const isOpen = !!chat;
  const isFocused = useIsFocused();
  useEscape(isOpen && isFocused, close);
  // On a screen above, such as a call, going back closes that screen and not the chat.
  useEffect(() => (isOpen && isFocused ? backButton.closeFirst(close) : undefined), [isOpen, isFocused]);

  if (chat) {
    return (
      <View style={styles.pane}>
        <ChatScreen {...chat} key={chat.id} opening={chat} embedded onClose={close} />
      </View>
    );
  }
  // Without a chat, the list shows what to do first.
  if (!chats?.length) return <View style={[styles.pane, styles.none]} />;
  return (
    <View style={[styles.pane, styles.none]}>
      <View style={styles.emblem}>
        <Icon name="chat" size={44} color={colors.primary} strokeWidth={1.6} />
      </View>
      <Title style={styles.title}>{smallText(lang, 'pickChatTitle')}</Title>
      <Body style={styles.body}>{smallText(lang, 'pickChatBody')}</Body>
    </View>
  );
}

const styles = StyleSheet.create({
  pane: { flex: 1 },
  none: { alignItems: 'center', justifyContent: 'center', padding: space(6), backgroundColor: colors.ground },
  emblem: {
    width: 88,
    height: 88,
    borderRadius: radius.xl,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: colors.tint,
  },
  title: { marginTop: space(5), fontSize: fs(24), textAlign: 'center' },
  body: { maxWidth: 320, marginTop: space(2), textAlign: 'center' },
});
