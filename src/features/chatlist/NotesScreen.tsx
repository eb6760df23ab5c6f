import { router, useIsFocused } from 'expo-router';
import { useEffect, useRef, useState } from 'react';
import { ActivityIndicator, StyleSheet } from 'react-native';
import { showAlert } from '@/foundation/alerts';
import { goBack } from '@/foundation/links/goBack';
import { colors } from '@/foundation/ui/theme';
import { useI18n } from '@/i18n/engine';
import { useChats } from '@/messaging/list/ChatsProvider';
import { openNotes } from '@/messaging/list/chatNames';

/** Opens the user's chat with themselves, and creates it if needed. */
export function NotesScreen() {
  const { t } = useI18n();
  const { chats } = useChats();
  const isFocused = useIsFocused();
  const isOpening = useRef(false);
  /** The chat, or null if it could not be created. */
  const [conv, setConv] = useState<string | null>();
  useEffect(() => {
    if (!chats || isOpening.current) return;
    isOpening.current = true;
    openNotes(chats).then(setConv, () => {
      showAlert('', t.actionFailed);
      setConv(null);
    });
  }, [chats, t]);
  useEffect(() => {
    // A call may cover this screen while the chat is being created.
    if (!isFocused || conv === undefined) return;
    if (conv) router.replace(`/chat/${conv}`);
    else goBack();
  }, [isFocused, conv]);
  return <ActivityIndicator size="large" color={colors.primary} style={styles.wait} />;
}

const styles = StyleSheet.create({ wait: { flex: 1, backgroundColor: colors.ground } });
