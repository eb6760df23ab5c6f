/** The names of people who wrote in a chat and are no longer in it. */
import { useEffect, useMemo, useState } from 'react';
import { onNetworkBack } from '@/foundation/timing/networkBack';
import { peopleInfo } from '@/messaging/chatService';
import type { ChatMember, Message } from '@/messaging/types';

/** By user id. Undefined for a deleted account, which has no name left. */
type FormerMembers = ReadonlyMap<string, string | undefined>;

const NOBODY: FormerMembers = new Map();

/** Requests nothing until the members are known. */
export function useFormerMembers(messages: readonly Message[], members: readonly ChatMember[]): FormerMembers {
  const [known, setKnown] = useState(NOBODY);
  const missing = useMemo(() => {
    if (!members.length) return '';
    const here = new Set(members.map(({ id }) => id));
    const senders = messages.flatMap(({ kind, sender_id: id }) => (kind === 'system' || here.has(id) ? [] : [id]));
    return [...new Set(senders)]
      .filter((id) => !known.has(id))
      .sort()
      .join();
  }, [messages, members, known]);

  useEffect(() => {
    if (!missing) return;
    const ids = missing.split(',');
    let isCurrent = true;
    const ask = async () => {
      const people = await peopleInfo(ids).catch(() => null);
      if (!people || !isCurrent) return;
      const names = new Map(people.map(({ id, name }) => [id, name]));
      setKnown((old) => new Map([...old, ...ids.map((id) => [id, names.get(id)] as const)]));
    };
    ask();
    const stop = onNetworkBack(ask);
    return () => {
      isCurrent = false;
      stop();
    };
  }, [missing]);
  return known;
}
