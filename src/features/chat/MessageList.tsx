import { useState } from 'react';
import { ActivityIndicator, FlatList, StyleSheet } from 'react-native';
import { colors } from '@/foundation/theme';
import { BubbleColorContext, useBubbleColor } from '@/messages/bubbleColours';
import { ChatMediaContext, ChatPrivacyContext } from '@/messages/media/chatMedia';
import { GIF_VIEWABILITY, onChatViewable } from '@/messages/media/onScreen';
import type { Anchors } from './anchors';
import type { OpenChat } from './chatState';
import { BeginningNote, NewestNotes } from './EncryptionNotes';
import type { EncryptionState } from './encryptionState';
import { JumpButtons } from './JumpButtons';
import type { ListPlace } from './place';
import { createRowHandlers } from './rowHandlers';
import { Cell } from './rows/Cell';
import { messageKey, useRenderRow } from './rows/useRenderRow';

interface MessageListProps {
  chat: OpenChat;
  /** Gives the chat as it is at the moment. */
  latest: () => OpenChat;
  place: ListPlace;
  anchors: Anchors;
  encryption: EncryptionState;
}

/** What the user sees stays where it is when messages come in above or below it. The browser does that by itself. */
const KEEP_PLACE = { minIndexForVisible: 0 };

/** Drawn upside down, so that it begins with the newest message, at the bottom, whatever is still to come above. */
export function MessageList({ chat, latest, place, anchors, encryption }: MessageListProps) {
  const { messages, room } = chat;
  const [handlers] = useState(() => createRowHandlers(latest));
  const renderRow = useRenderRow(chat, handlers, anchors);
  const isAway = place.store.use((now) => now.isAway);
  const [oldestFirst] = useState(() => () => [...(latest().messages ?? [])].reverse());
  return (
    <BubbleColorContext.Provider value={useBubbleColor(chat.conv)}>
      <ChatMediaContext.Provider value={oldestFirst}>
        <ChatPrivacyContext.Provider value={!!room.details?.advPrivacy}>
          <FlatList
            key={room.jumps}
            {...place.list}
            inverted
            data={messages}
            keyExtractor={messageKey}
            renderItem={renderRow}
            CellRendererComponent={Cell}
            initialNumToRender={14}
            maxToRenderPerBatch={6}
            windowSize={5}
            removeClippedSubviews
            maintainVisibleContentPosition={isAway || room.isPast ? KEEP_PLACE : undefined}
            scrollEventThrottle={120}
            onViewableItemsChanged={onChatViewable}
            viewabilityConfig={GIF_VIEWABILITY}
            onEndReached={room.loadOlder}
            onEndReachedThreshold={0.4}
            keyboardShouldPersistTaps="handled"
            ListHeaderComponent={
              room.isPast ? (
                <ActivityIndicator color={colors.primary} style={styles.loading} />
              ) : (
                <NewestNotes chat={chat} encryption={encryption} />
              )
            }
            ListFooterComponent={
              room.loadingOlder ? (
                <ActivityIndicator color={colors.primary} style={styles.loading} />
              ) : room.hasMore ? null : (
                <BeginningNote chat={chat} encryption={encryption} />
              )
            }
            style={styles.list}
            contentContainerStyle={styles.rows}
          />
        </ChatPrivacyContext.Provider>
      </ChatMediaContext.Provider>
      <JumpButtons chat={chat} place={place} anchors={anchors} />
    </BubbleColorContext.Provider>
  );
}

const styles = StyleSheet.create({
  list: { flex: 1 },
  rows: { paddingHorizontal: 10, paddingVertical: 8 },
  loading: { marginVertical: 16 },
});
