import { useCallback, useEffect, useMemo, useRef, useState } from 'react';
import { lockedChatOpened, useLockedChats } from '@/keys/lockedChats';
import { loadMessagesByIds, myStars } from '@/messaging/messageService';
import { isStarred, loadStars, toggleStars, useStarsVersion } from '@/messaging/stars';
import type { Message } from '@/messaging/types';

/** The starred messages, last starred first; null until they are loaded. Messages in locked chats stay hidden. */
export function useStarred(myId: string) {
  const [loaded, setLoaded] = useState<readonly Message[] | 'failed' | null>(null);
  /** Messages unstarred on this screen. The server may still list them if the list was requested first. */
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
  // biome-ignore lint/correctness/useExhaustiveDependencies: each change of a star reloads the list
  useEffect(() => {
    load();
    return () => {
      loads.current += 1;
    };
  }, [load, version]);

  const unstar = useCallback((message: Message) => {
    setUnstarred((held) => new Set(held).add(message.id));
    // If the server refuses, the message gets its star back.
    toggleStars([message]).catch(() => {});
  }, []);

  // biome-ignore lint/correctness/useExhaustiveDependencies: the version changes with the stars, which are read inside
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
