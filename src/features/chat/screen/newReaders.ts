/** Finds the new readers of a group whom no line in the chat mentions. */
import { useCallback, useEffect, useMemo, useState } from 'react';
import { callProcedure } from '@/foundation/backend/procedure';
import { useLoaded } from '@/foundation/timing/useLoaded';
import { isKnownReader, type NewReader, settleNewReaders, useNewReaders } from '@/keys/newReaders';
import { displayName } from '@/messaging/chatService';
import { ms } from '@/messaging/mergeMessages';
import { loadNotices } from '@/messaging/messageService';
import type { Message } from '@/messaging/types';
import type { OpenChat } from '../state/chatState';

const sinceOf = (readers: readonly NewReader[]) => Math.min(...readers.map(({ since }) => since));

/** As in the lines, where a comma also separates names. */
const partsOf = (name: string) => name.trim().replaceAll('|', '¦').split(', ');

/** How often each name joined and left according to lines such as "Awa added Ben, Cam and 2 others" and "Ben left". */
function movesIn(messages: readonly Message[], since: number) {
  const joined = new Map<string, number>();
  const left = new Map<string, number>();
  let others = 0;
  for (const { kind, body, created_at } of messages) {
    if (kind !== 'system' || ms(created_at) < since) continue;
    const [what, first = '', second = '', more] = body.split('|');
    const count = (counts: Map<string, number>, names: string) => {
      for (const name of names ? partsOf(names) : []) counts.set(name, (counts.get(name) ?? 0) + 1);
    };
    if (what === 'joined') count(joined, first);
    else if (what === 'left') count(left, first);
    else if (what === 'removed') count(left, second);
    else if (what === 'added') {
      count(joined, second);
      others += Number(more) || 0;
    }
  }
  return { joined, left, others };
}

/**
 * `told`: the chat says that they joined. `untold`: it says nothing, or names fewer people of this name. `members`: the names
 * of the present ones.
 */
export function judgeNewReaders(
  readers: readonly NewReader[],
  messages: readonly Message[],
  members: readonly string[],
) {
  const { joined, left, others } = movesIn(messages, sinceOf(readers));
  const unnamed = readers.filter(({ name }) => {
    const namesakes = readers.filter((reader) => reader.name === name).length;
    return partsOf(name).some((part) => namesakes > (joined.get(part) ?? 0));
  });
  // Somebody who joined under a name that nobody has any more has changed it since.
  const present = new Set([...members, ...readers.map(({ name }) => name)].flatMap(partsOf));
  const renamed = [...joined].map(([name, count]) =>
    present.has(name) ? 0 : Math.max(0, count - (left.get(name) ?? 0)),
  );
  const unclear = renamed.reduce((sum, count) => sum + count, others);
  const untold = unnamed.length > unclear ? unnamed : [];
  return { told: readers.filter((reader) => !untold.includes(reader)), untold };
}

/**
 * Who joins one of a community's groups also gets its announcements, where no line says so. Returns those who came to a
 * group of the user's as its lines say, or whom this device has long known there.
 */
async function cameFromGroups(community: string, readers: readonly NewReader[], members: readonly string[]) {
  type Group = { conversation_id: string; is_announce: boolean; is_member: boolean };
  const groups = await callProcedure<Group[]>('community_groups', { cid: community });
  const found = new Set<string>();
  for (const { conversation_id: group, is_announce, is_member } of groups) {
    if (is_announce || !is_member) continue;
    for (const { id } of readers) if (await isKnownReader(group, id)) found.add(id);
    const others = readers.filter(({ id }) => !found.has(id));
    if (!others.length) break;
    const lines = await loadNotices(group, new Date(sinceOf(others)).toISOString());
    for (const { id } of judgeNewReaders(others, lines, members).told) found.add(id);
  }
  return found;
}

/** The backend could leave the question about the groups without an answer. */
const LONGEST_WAIT_MS = 10_000;
const NO_LINES: readonly Message[] = [];
const NOBODY: readonly NewReader[] = [];

/** Each stays until the user has looked at them, or until a line that says how they joined has arrived. */
export function useUntoldReaders({ conv, room }: Pick<OpenChat, 'conv' | 'room'>): readonly NewReader[] {
  const readers = useNewReaders(conv);
  const { messages, hasMore, isPast, serverLoaded, details } = room;
  const members = details?.members;
  const me = details?.me;
  // A chat starts out as cleared up to the moment when the user joined.
  const clearedAt = ms(me?.clearedAt) > ms(me?.joinedAt) ? ms(me?.clearedAt) : 0;
  const isReady = readers.length > 0 && !!messages && !!members && serverLoaded && !isPast;
  const since = isReady ? sinceOf(readers) : 0;
  const oldest = messages?.at(-1)?.created_at;
  // In a lively group, the lines may stand above the loaded messages.
  const before = isReady && hasMore && oldest && ms(oldest) > since ? oldest : null;
  const ask = useCallback(
    async () => ({ before, lines: before ? await loadNotices(conv, new Date(since).toISOString(), before) : NO_LINES }),
    [conv, since, before],
  );
  const { value: older } = useLoaded(ask);
  const judged = useMemo(
    () =>
      isReady && older?.before === before
        ? judgeNewReaders(readers, [...messages, ...older.lines], members.map(displayName))
        : null,
    [isReady, readers, messages, members, older, before],
  );
  useEffect(() => {
    if (!judged?.told.length && !judged?.untold.some(({ isUntold }) => !isUntold)) return;
    const ids = (people: readonly NewReader[]) => new Set(people.map(({ id }) => id));
    const [told, untold] = [ids(judged.told), ids(judged.untold)];
    settleNewReaders(conv, (reader) => {
      if (told.has(reader.id)) return null;
      if (reader.isUntold || !untold.has(reader.id)) return reader;
      return { ...reader, isUntold: true, ...(reader.since < clearedAt && { isCleared: true }) };
    }).catch(() => {});
  }, [conv, judged, clearedAt]);

  const untold = useMemo(() => readers.filter(({ isUntold }) => isUntold), [readers]);
  // The backend could call any group a community's announcements. But a chat keeps its id, and only theirs begin like this.
  const isAnnounce = !!details?.isAnnounce && conv.startsWith('ffffffff');
  // As one text, because the list of members is another one whenever somebody reads a message.
  const names = isAnnounce && untold.length ? JSON.stringify(members?.map(displayName)) : '';
  const askGroups = useCallback(async () => {
    const unclear = untold.filter(({ isFromGroup }) => !isFromGroup);
    const found = names && unclear.length ? await cameFromGroups(conv, unclear, JSON.parse(names)) : null;
    if (found?.size) {
      await settleNewReaders(conv, (reader) => (found.has(reader.id) ? { ...reader, isFromGroup: true } : reader));
    }
    return untold;
  }, [conv, untold, names]);
  const { value: asked, failed } = useLoaded(askGroups);
  const isAsking = isAnnounce && untold.length > 0;
  const [isLate, setLate] = useState(false);
  useEffect(() => {
    if (!isAsking) return;
    const timer = setTimeout(() => setLate(true), LONGEST_WAIT_MS);
    return () => clearTimeout(timer);
  }, [isAsking]);
  // When the groups can't be asked, everybody counts as slipped in.
  return !isAnnounce || asked === untold || failed || isLate ? untold : NOBODY;
}
