/** The first screen of the app. In a wide window the open chat is beside the list. */
import { useFocusEffect } from 'expo-router';
import { useCallback, useEffect } from 'react';
import { StyleSheet, View } from 'react-native';
import { moveChat, preloadChat, useChatPane } from '@/features/chat';
import { colors } from '@/foundation/ui/theme';
import { useDesktop } from '@/foundation/ui/wideLayout';
import { besideList, openChat } from '@/messaging/list/openChat';
import { ChatsList } from './ChatsList';
import { OpenChatPane } from './OpenChatPane';
import { useRemembered } from './useRemembered';

export function ChatsTab() {
  const isWide = useDesktop();
  const hasPane = useChatPane();
  useFocusEffect(
    useCallback(() => {
      const chat = besideList.get();
      if (hasPane || !chat) return;
      // The window became too narrow for both, so the chat moves to its own screen.
      besideList.set(null);
      const { id, ...params } = chat;
      moveChat(id);
      openChat(id, params);
    }, [hasPane]),
  );
  useEffect(preloadChat, []);
  useRemembered(isWide);
  return (
    <View style={styles.tab}>
      <View style={hasPane ? (isWide ? styles.side : styles.covered) : styles.all}>
        <ChatsList />
      </View>
      {hasPane && <OpenChatPane />}
    </View>
  );
}

const styles = StyleSheet.create({
  tab: { flex: 1, flexDirection: 'row' },
  all: { flex: 1 },
  side: { width: '37%', minWidth: 300, maxWidth: 400, borderEndWidth: 1, borderColor: colors.line },
  // The window became narrow, but the open chat can't move yet.
  covered: { display: 'none' },
});
