/** The message search of the chats tab: waits for a pause in typing, then searches and filters the results. */
import { useEffect, useMemo, useState } from 'react';
import { plainText } from '@/foundation/text/richText';
import { searchable } from '@/foundation/text/searchable';
import { toMs } from '@/i18n/times';
import { chatList } from '@/messaging/list/chatList';
import { chatName } from '@/messaging/list/chatNames';
import { findSearchGaps, loadForSearch, searchMessages } from '@/messaging/messageService';
import type { ChatListRow, SearchHit } from '@/messaging/types';

const REST_MS = 350;
const SHORTEST = 2;
const MOST_SENDERS = 8;
const PAGE = 20;
/** Number of characters before the match up to which the text isn't cut. */
const LEAD = 36;
const LONGEST_REST = 200;
const DAY_MS = 86_400_000;

export const PERIODS = ['any', 'today', 'week', 'month', 'year'] as const;
export type Period = (typeof PERIODS)[number];

function startOf(period: Period, now: number): number {
  switch (period) {
    case 'any':
      return Number.NEGATIVE_INFINITY;
    case 'today':
      return new Date(now).setHours(0, 0, 0, 0);
    case 'week':
      return now - 7 * DAY_MS;
    case 'month':
      return now - 31 * DAY_MS;
    case 'year':
      return now - 366 * DAY_MS;
  }
}

interface Sender {
  id: string;
  name: string;
}

/** The first senders in the results, without the user. */
export function sendersOf(hits: readonly SearchHit[], chats: readonly ChatListRow[], myId: string): Sender[] {
  const senders = new Map<string, Sender>();
  for (const { sender_id: id, sender_name, conversation_id } of hits) {
    if (senders.size === MOST_SENDERS) break;
    if (id === myId || senders.has(id)) continue;
    const partner = chats.find(
      (row) => row.conversation_id === conversation_id && !row.is_group && row.other_id === id,
    );
    const name = sender_name || (partner && chatName(partner));
    if (name) senders.set(id, { id, name });
  }
  return [...senders.values()];
}

/** Adds the last messages from the chat list: the local search misses them in chats never opened on this device. */
export function withLastWords(hits: readonly SearchHit[], chats: readonly ChatListRow[], query: string): SearchHit[] {
  const wanted = searchable(query);
  const found = new Set(hits.map(({ id }) => id));
  const more = chats.flatMap((row): SearchHit[] => {
    const {
      last_id: id,
      last_at: created_at,
      last_sender: sender_id,
      last_body: body,
      conversation_id,
      is_group,
      last_exposed: exposed,
      last_auto: auto,
    } = row;
    if (row.last_kind !== 'text' || row.last_locked || row.pending) return [];
    if (!id || !created_at || !sender_id || found.has(id) || !searchable(body).includes(wanted)) return [];
    const names = { sender_name: row.last_sender_name, chat_title: chatName(row) };
    return [{ id, conversation_id, created_at, sender_id, body, is_group, exposed, auto, ...names }];
  });
  return [...hits, ...more].sort((a, b) => toMs(b.created_at) - toMs(a.created_at));
}

/**
 * Shops and customers know each other only by other names, so results from their chats must not reveal the real ones.
 */
function withShopNames(hits: readonly SearchHit[], chats: readonly ChatListRow[], myId: string): SearchHit[] {
  const shops = new Map(chats.flatMap((row) => (row.kind === 'business' ? [[row.conversation_id, row]] : [])));
  return hits.map((hit) => {
    const shop = shops.get(hit.conversation_id);
    if (!shop || hit.sender_id === myId) return hit;
    return { ...hit, sender_id: hit.conversation_id, sender_name: chatName(shop) };
  });
}

/**
 * Where the match begins and ends. Letters and their searchable forms differ in length, so this counts letter by
 * letter.
 */
function placeOf(text: string, query: string): [at: number, end: number] {
  const wanted = searchable(query);
  const found = searchable(text).indexOf(wanted);
  if (found < 0) return [0, 0];
  let at = 0;
  let end = 0;
  let passed = 0;
  for (const letter of text) {
    const { length } = searchable(letter);
    if (length && passed >= found + wanted.length) break;
    passed += length;
    end += letter.length;
    if (passed <= found) at = end;
  }
  return [at, end];
}

/** The part of a long text around the match, split into the text before it, the match and the rest. */
export function excerpt(body: string, query: string): [before: string, words: string, after: string] {
  const text = plainText(body).replace(/\s+/g, ' ').trim();
  const [at, end] = placeOf(text, query);
  const start = at > LEAD ? text.lastIndexOf(' ', at - LEAD / 2) + 1 : 0;
  return [`${start ? '…' : ''}${text.slice(start, at)}`, text.slice(at, end), text.slice(end, end + LONGEST_REST)];
}

/** `from` is "any" or a user id. */
export const narrow = (hits: readonly SearchHit[], period: Period, from: string, now: number): SearchHit[] => {
  const start = startOf(period, now);
  return hits.filter((hit) => toMs(hit.created_at) >= start && (from === 'any' || hit.sender_id === from));
};

interface Found {
  query: string;
  hits: readonly SearchHit[];
  /** There are older messages that this device can't search. */
  hasOlder: boolean;
  /** The search goes on, so having no results yet means nothing. */
  isPartial: boolean;
  at: number;
}

/** The latest search results. */
function useFound(query: string): Found | undefined {
  const [found, setFound] = useState<Found>();
  useEffect(() => {
    if (query.length < SHORTEST) return;
    const end = new AbortController();
    const { signal } = end;
    const search = async () => {
      const chats = chatList.get().chats ?? [];
      const find = async () =>
        withLastWords(await searchMessages(query, null, chats, signal).catch(() => []), chats, query);
      const answer = (hits: SearchHit[], hasOlder: boolean, isPartial: boolean) =>
        signal.aborted || setFound({ query, hits, hasOlder, isPartial, at: Date.now() });
      // Reading the index of a thousand chats takes seconds.
      answer(withLastWords([], chats, query), false, true);
      const [hits, { unloaded, hasOlder }] = await Promise.all([find(), findSearchGaps(chats, signal)]);
      if (signal.aborted) return;
      answer(hits, hasOlder, unloaded.length > 0);
      if (!unloaded.length) return;
      await loadForSearch(unloaded);
      if (!signal.aborted) answer(await find(), (await findSearchGaps(chats, signal)).hasOlder, false);
    };
    const timer = setTimeout(search, REST_MS);
    return () => {
      end.abort();
      clearTimeout(timer);
    };
  }, [query]);
  return found;
}

export type MessageSearch = ReturnType<typeof useMessageSearch>;

/** `query` must be trimmed and in lower case. Messages in locked chats are left out. */
export function useMessageSearch(query: string, locked: readonly string[], myId: string) {
  const [period, setPeriod] = useState<Period>('any');
  const [wanted, setFrom] = useState('any');
  const found = useFound(query);
  const answer = query.length >= SHORTEST && found?.query === query ? found : undefined;
  const hits = useMemo(() => {
    const open = answer?.hits.filter(({ conversation_id }) => !locked.includes(conversation_id)) ?? [];
    return withShopNames(open, chatList.get().chats ?? [], myId);
  }, [answer, locked, myId]);
  const senders = useMemo(() => sendersOf(hits, chatList.get().chats ?? [], myId), [hits, myId]);
  const from = wanted === myId || senders.some(({ id }) => id === wanted) ? wanted : 'any';
  const narrowed = useMemo(() => narrow(hits, period, from, answer?.at ?? 0), [hits, period, from, answer]);
  const [page, setPage] = useState({ of: narrowed, length: PAGE });
  const length = page.of === narrowed ? page.length : PAGE;
  return {
    isWaiting: query.length >= SHORTEST && (!answer || (answer.isPartial && !narrowed.length)),
    hasHits: hits.length > 0,
    hasOlder: !!answer?.hasOlder,
    /** As many results as the user has scrolled to. */
    shown: narrowed.slice(0, length),
    showMore: () => narrowed.length > length && setPage({ of: narrowed, length: length + PAGE }),
    senders,
    period,
    setPeriod,
    from,
    setFrom,
  };
}
