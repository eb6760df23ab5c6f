/** Decides which chats the tab shows, by space, filter and search. */
import { numberContains } from '@/features/people';
import { searchable } from '@/foundation/text/searchable';
import { chatName } from '@/messaging/list/chatNames';
import type { ChatListRow } from '@/messaging/types';
import { type CustomChatList, FAVOURITES } from './chatLists';
import { hasUnread } from './rowTexts';

/** "circle" holds personal chats; "market" those with shops and with the customers of the user's own shop. */
export type Space = 'circle' | 'market';
/** One of the built-in filters, or the id of one of the user's own lists. */
export type Filter = 'all' | 'unread' | 'groups' | 'orders' | 'issues' | typeof FAVOURITES | (string & {});

interface MarketFlag {
  order: boolean;
  issue: boolean;
}
export type MarketFlags = ReadonlyMap<string, MarketFlag>;

export const FILTERS: Record<Space, readonly Filter[]> = {
  circle: ['all', 'unread', FAVOURITES, 'groups'],
  market: ['all', 'unread', FAVOURITES, 'orders', 'issues'],
};

/**
 * The market tab comes and goes with its chats, which changes the space. A filter that the new space doesn't offer must
 * not keep hiding chats.
 */
export function filterIn(space: Space, chosen: Filter): Filter {
  const isBuiltIn = FILTERS.circle.includes(chosen) || FILTERS.market.includes(chosen);
  return isBuiltIn && !FILTERS[space].includes(chosen) ? 'all' : chosen;
}

/** A chat without messages is left out: it only means that somebody looked at a shop. */
export const isMarketChat = (row: ChatListRow, flags: MarketFlags): boolean =>
  row.kind === 'business' && (!!row.last_id || hasUnread(row) || flags.has(row.conversation_id));

export interface Choice {
  /** Trimmed and in lower case; empty without a search. */
  query: string;
  space: Space;
  filter: Filter;
  flags: MarketFlags;
  locked: readonly string[];
  lists: readonly CustomChatList[];
}

function passes(row: ChatListRow, { filter, flags, lists }: Choice): boolean {
  const flag = flags.get(row.conversation_id);
  switch (filter) {
    case 'all':
      return true;
    case 'unread':
      return hasUnread(row);
    case 'groups':
      return row.is_group;
    case 'orders':
      return !!flag?.order;
    case 'issues':
      return !!flag?.issue;
    default:
      return lists.find(({ id }) => id === filter)?.convs.includes(row.conversation_id) ?? true;
  }
}

export function shownChats(chats: readonly ChatListRow[], choice: Choice): ChatListRow[] {
  const { query, space, flags } = choice;
  const locked = new Set(choice.locked);
  const wanted = searchable(query);
  const isInPlace = (row: ChatListRow) =>
    query
      ? searchable(chatName(row)).includes(wanted) || numberContains(row.other_phone, query)
      : !row.archived && (space === 'market' ? isMarketChat(row, flags) : row.kind !== 'business');
  return chats.filter((row) => !locked.has(row.conversation_id) && isInPlace(row) && passes(row, choice));
}
