/** Decides where in a chat the notices about new readers stand. */
import { useMemo } from 'react';
import type { NewReader } from '@/keys/newReaders';
import { ms } from '@/messaging/mergeMessages';
import type { OpenChat } from '../state/chatState';
import { useSameMap } from '../state/useSame';
import { useUnnamedReaders } from './unnamedReaders';

/** The new readers by the id of the message below their notice; "" below the newest message. */
export function useNewReaderPlaces(chat: OpenChat): ReadonlyMap<string, readonly NewReader[]> {
  const { messages, room } = chat;
  const { hasMore } = room;
  const readers = useUnnamedReaders(chat);
  const places = useMemo(() => {
    const byMessage = new Map<string, NewReader[]>();
    for (const reader of readers) {
      const older = messages?.findIndex(({ created_at }) => ms(created_at) < reader.at) ?? -1;
      if (older < 0 && hasMore) continue;
      const place = (older < 0 ? messages?.at(-1) : messages?.[older - 1])?.id ?? '';
      byMessage.set(place, [...(byMessage.get(place) ?? []), reader]);
    }
    return byMessage;
  }, [readers, messages, hasMore]);
  return useSameMap(places);
}
