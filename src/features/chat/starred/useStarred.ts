import { useCallback, useEffect, useMemo, useRef, useState } from 'react';
import { lockedChatOpened, useLockedChats } from '@/keys/lockedChats';
import { loadMessagesByIds, myStars } from '@/messaging/messageService';
import { isStarred, loadStars, toggleStars, useStarsVersion } from '@/messaging/stars';
import type { Message } from '@/messaging/types';

/** The last starred first; null until they are loaded. Those of locked chats stay out of sight like the chats. */
export function useStarred(myId: string) {
  const [loaded, setLoaded] = useState<readonly Message[] | 'failed' | null>(null);
  /** Taken away here: the backend may hear of it after it was asked for the list. */
  const [unstarred, setUnstarred] = useState<ReadonlySet<string>>(new Set());
  const locked = useLockedChats();
  const version = useStarsVersion();
  const loads = useRef(0);

  const load = useCallback(async () => {
    loads.current += 1;
    const turn = loads.current;
    const found = await starredMessages().catch(() => null);
    if (turn !== loads.current) return;
    setLoaded((held) => found ?? (Array.isArray(held) ? held : 'failed'));
  }, []);

  useEffect(() => void loadStars(myId), [myId]);
  // biome-ignore lint/correctness/useExhaustiveDependencies: each change of a star asks for the list again
  useEffect(() => {
    load();
    return () => {
      loads.current += 1;
    };
  }, [load, version]);

  const unstar = useCallback((message: Message) => {
    setUnstarred((held) => new Set(held).add(message.id));
    // Refused, it has its star again.
    toggleStars([message]).catch(() => {});
  }, []);

  // biome-ignore lint/correctness/useExhaustiveDependencies: the version tells of stars, which are looked up
  const messages = useMemo(() => {
    if (!loaded || loaded === 'failed') return null;
    return loaded.filter(
      ({ id, conversation_id: conv }) =>
        (isStarred(id) || !unstarred.has(id)) && (!locked.includes(conv) || lockedChatOpened(conv)),
    );
  }, [loaded, unstarred, locked, version]);
  return { messages, hasFailed: loaded === 'failed', load, unstar };
}

async function starredMessages(): Promise<Message[]> {
  const ids = (await myStars()).map(({ message_id }) => message_id);
  const place = new Map(ids.map((id, index) => [id, index]));
  const messages = await loadMessagesByIds(ids);
  return messages.filter(({ kind }) => kind !== 'deleted').sort((a, b) => place.get(a.id)! - place.get(b.id)!);
}
