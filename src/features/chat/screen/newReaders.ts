/** Finds the new readers of a group whom no line in the chat mentions. */
import { useEffect, useMemo } from 'react';
import { type NewReader, settleNewReaders, useNewReaders } from '@/keys/newReaders';
import { ms } from '@/messaging/mergeMessages';
import type { Message } from '@/messaging/types';
import type { OpenChat } from '../state/chatState';

/** Who has joined according to lines such as "Awa added Ben, Cam and 2 others" and "Ben joined using the invite link". */
function arrivalsIn(messages: readonly Message[], since: number) {
  const names = new Set<string>();
  let others = 0;
  for (const { kind, body, created_at } of messages) {
    if (kind !== 'system' || ms(created_at) < since) continue;
    const [what, first = '', second = '', more] = body.split('|');
    if (what === 'joined') names.add(first);
    if (what !== 'added') continue;
    for (const name of second.split(', ')) names.add(name);
    others += Number(more) || 0;
  }
  return { names, others };
}

/**
 * `told`: the chat says that they joined. `untold`: it says nothing. The others can't be judged before older messages are
 * loaded.
 */
export function judgeNewReaders(readers: readonly NewReader[], messages: readonly Message[], hasMore: boolean) {
  const since = Math.min(...readers.map((reader) => reader.since));
  const { names, others } = arrivalsIn(messages, since);
  const unnamed = readers.filter(({ name }) => !names.has(name.replaceAll('|', '¦')));
  const untold = unnamed.length > others ? unnamed : [];
  const isWhole = !hasMore || ms(messages.at(-1)?.created_at) <= since;
  return {
    told: readers.filter((reader) => !untold.includes(reader)),
    untold: untold.filter((reader) => isWhole || reader.isUntold),
  };
}

const NOBODY: readonly NewReader[] = [];

/** Each stays until the user has looked at them, or until a line that says how they joined has arrived. */
export function useUntoldReaders({ conv, room }: Pick<OpenChat, 'conv' | 'room'>): readonly NewReader[] {
  const readers = useNewReaders(conv);
  const { messages, hasMore, isPast, serverLoaded } = room;
  const judged = useMemo(
    () => (readers.length && messages && serverLoaded && !isPast ? judgeNewReaders(readers, messages, hasMore) : null),
    [readers, messages, hasMore, isPast, serverLoaded],
  );
  useEffect(() => {
    if (!judged?.told.length && !judged?.untold.some(({ isUntold }) => !isUntold)) return;
    const ids = (people: readonly NewReader[]) => new Set(people.map(({ id }) => id));
    const [told, untold] = [ids(judged.told), ids(judged.untold)];
    settleNewReaders(conv, (reader) => {
      if (told.has(reader.id)) return null;
      return untold.has(reader.id) ? { ...reader, isUntold: true } : reader;
    }).catch(() => {});
  }, [conv, judged]);
  return judged?.untold ?? NOBODY;
}
