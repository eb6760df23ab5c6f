import type { ReactElement } from 'react';
import { FlatList, StyleSheet } from 'react-native';
import { GIF_VIEWABILITY, onChatViewable } from '@/bubbles/media/onScreen';
import type { Message } from '@/messaging/types';
import { Cell } from '../rows/Cell';
import { messageKey, type RowAt } from '../rows/useRenderRow';
import type { ListPlace } from './place';

/** Props of the message list. The list starts at its lower end, with the newest message. */
export interface MessageRowsProps {
  /** One for each row, newest first. */
  messages: readonly Message[];
  renderRow: (row: RowAt) => ReactElement;
  place: ListPlace;
  /** Keeps the visible messages in place when new ones arrive below them. */
  keepsPlace: boolean;
  /** Drawn below the newest message, and above the oldest one. */
  atNewest: ReactElement;
  atOldest: ReactElement;
  onOldestNear: () => void;
}

const KEEP_PLACE = { minIndexForVisible: 0 };

/** An inverted list, so that it starts at the bottom with the newest message while older ones still load above. */
export const MessageRows = (props: MessageRowsProps) => (
  <FlatList
    {...props.place.list}
    inverted
    data={props.messages}
    keyExtractor={messageKey}
    renderItem={props.renderRow}
    CellRendererComponent={Cell}
    initialNumToRender={14}
    maxToRenderPerBatch={6}
    windowSize={5}
    removeClippedSubviews
    maintainVisibleContentPosition={props.keepsPlace ? KEEP_PLACE : undefined}
    onScroll={({ nativeEvent }) => props.place.moved(nativeEvent.contentOffset.y)}
    scrollEventThrottle={120}
    onViewableItemsChanged={onChatViewable}
    viewabilityConfig={GIF_VIEWABILITY}
    onEndReached={props.onOldestNear}
    onEndReachedThreshold={0.4}
    keyboardShouldPersistTaps="handled"
    ListHeaderComponent={props.atNewest}
    ListFooterComponent={props.atOldest}
    style={styles.list}
    contentContainerStyle={styles.rows}
  />
);

const styles = StyleSheet.create({
  list: { flex: 1 },
  rows: { paddingHorizontal: 10, paddingVertical: 8 },
});
