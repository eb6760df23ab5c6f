/** Decides which chats the tab shows, by space, filter and search. */
import { numberContains } from '@/features/people';
import { searchable } from '@/foundation/text/searchable';
import { chatName } from '@/messaging/list/chatNames';
import type { ChatListRow } from '@/messaging/types';
import { type CustomChatList, FAVOURITES } from './chatLists';
import { hasUnread } from './rowTexts';

/** "circle" holds personal chats; "market" those with the user's customers and with shops that need attention. */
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
  const isOffered = FILTERS[space].includes(chosen) || (space === 'circle' && !FILTERS.market.includes(chosen));
  return isOffered ? chosen : 'all';
}

export function isMarketChat(row: ChatListRow, hasShop: boolean, flags: MarketFlags): boolean {
  if (row.kind !== 'business') return false;
  const flag = flags.get(row.conversation_id);
  return hasShop || !!flag?.order || !!flag?.issue || hasUnread(row);
}

export interface Choice {
  /** Trimmed and in lower case; empty without a search. */
  query: string;
  space: Space;
  filter: Filter;
  hasShop: boolean;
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
  const { query, space, hasShop, flags } = choice;
  const locked = new Set(choice.locked);
  const wanted = searchable(query);
  const isInPlace = (row: ChatListRow) =>
    query
      ? searchable(chatName(row)).includes(wanted) || numberContains(row.other_phone, query)
      : !row.archived && (space === 'market' ? isMarketChat(row, hasShop, flags) : row.kind !== 'business');
  return chats.filter((row) => !locked.has(row.conversation_id) && isInPlace(row) && passes(row, choice));
}
