import { type Href, router, useNavigation } from 'expo-router';
import { useEffect, useRef } from 'react';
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
  const navigation = useNavigation();
  const isLeaving = useRef(false);
  useEffect(() => {
    if (!chats || isLeaving.current) return;
    isLeaving.current = true;
    openNotes(chats).then(
      // The user may have left this screen while the chat was being created.
      (conv) => navigation.isFocused() && router.replace(`/chat/${conv}` as Href),
      () => {
        showAlert('', t.actionFailed);
        if (navigation.isFocused()) goBack();
      },
    );
  }, [chats, navigation, t]);
  return <ActivityIndicator size="large" color={colors.primary} style={styles.wait} />;
}

const styles = StyleSheet.create({ wait: { flex: 1, backgroundColor: colors.ground } });
