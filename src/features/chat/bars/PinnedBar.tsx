import { useEffect, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { OPEN_LOCK } from '@/bubbles/previews';
import { serverNow } from '@/foundation/backend/backend';
import { colors } from '@/foundation/ui/theme';
import { isHidden } from '@/messaging/actionQueue';
import { groupCan } from '@/messaging/chatService';
import { isExpired, ms } from '@/messaging/mergeMessages';
import { loadMessagesByIds } from '@/messaging/messageService';
import { cachedPins, keepPins } from '@/messaging/room/pinnedCache';
import type { Message } from '@/messaging/types';
import { useUnknownWriters } from '../encryption/unknownWriters';
import { wordsOf } from '../menus/messageActions';
import type { OpenChat } from '../state/chatState';
import { ThinBar } from './ThinBar';

/** Pinned messages are usually older than the loaded part of the chat, so this loads them separately. */
function usePinned({ conv, room, messagesById, myId }: OpenChat): Message[] {
  const [loaded, setLoaded] = useState<ReadonlyMap<string, Message>>(
    () => new Map(cachedPins(conv).map(({ message }) => [message.id, message])),
  );
  const missing = room.pins
    .map(({ message_id }) => message_id)
    .filter((id) => !messagesById.has(id))
    .join();
  useEffect(() => {
    if (!missing) return;
    let isCurrent = true;
    loadMessagesByIds(missing.split(','), conv).then(
      (messages) => isCurrent && setLoaded(new Map(messages.map((message) => [message.id, message]))),
      () => {},
    );
    return () => {
      isCurrent = false;
    };
  }, [missing, conv]);
  const clearedAt = ms(room.details?.me.clearedAt);
  const pinned = room.pins.flatMap(({ message_id: id }) => {
    const message = messagesById.get(id) ?? loaded.get(id);
    // The message may have been loaded before it expired, or before the backend knew that the user deleted it.
    if (!message || isHidden(id, myId) || isExpired(message, serverNow())) return [];
    return message.kind !== 'deleted' && ms(message.created_at) > clearedAt ? [message] : [];
  });
  useEffect(() => keepPins(conv, room.pins, pinned));
  return pinned;
}

/** Shows one pinned message. Each tap jumps to it and switches to the next one. */
export function PinnedBar({ chat }: { chat: OpenChat }) {
  const [turn, setTurn] = useState(0);
  const { t, room } = chat;
  const pinned = usePinned(chat);
  const unknownWriters = useUnknownWriters(chat, pinned);
  const index = turn % pinned.length;
  const message = pinned[index];
  if (!message) return null;
  const press = () => {
    chat.jumpTo(message);
    setTurn(turn + 1);
  };
  const isMarked = message.exposed || message.isUnproven || unknownWriters.includes(message.sender_id);
  return (
    <ThinBar
      icon="pushpin"
      text={(isMarked ? OPEN_LOCK : '') + wordsOf(message, chat)}
      hint={t.jumpToMessage}
      onPress={press}
      onLongPress={room.details && groupCan(room.details, 'pin') ? () => chat.doUnpin(message) : undefined}
      start={
        <View style={styles.marks}>
          {pinned.map(({ id }, i) => (
            <View key={id} style={[styles.mark, i === index && styles.current]} />
          ))}
        </View>
      }
    />
  );
}

const styles = StyleSheet.create({
  // Inside the bar's margin, so that its icon and text line up with those of the other bars.
  marks: { position: 'absolute', start: 7, top: 10, bottom: 10, width: 3, gap: 2 },
  mark: { flex: 1, borderRadius: 2, backgroundColor: colors.line },
  current: { backgroundColor: colors.primary },
});
