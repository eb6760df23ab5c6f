/** Creates rows of the chat list for tests. */
import type { ChatListRow } from '@/messaging/types';

/**
 * Derives the other fields from the id: `chat('ben')` has 'id of ben' as both `other_id` and
 * `last_sender`, so the last message is from the other person. Fields in `more` replace these
 * without changing the rest.
 */
export const chat = (conversation_id: string, more: Partial<ChatListRow> = {}): ChatListRow => ({
  conversation_id,
  kind: 'direct',
  is_group: false,
  title: null,
  photo_path: null,
  member_count: 2,
  other_id: `id of ${conversation_id}`,
  other_name: conversation_id,
  other_phone: null,
  last_id: `last of ${conversation_id}`,
  last_body: 'Hello',
  last_kind: 'text',
  last_sender: `id of ${conversation_id}`,
  last_sender_name: null,
  last_at: '2026-01-01T10:00:00Z',
  unread: 0,
  marked_unread: false,
  mentioned: false,
  pinned_at: null,
  muted_until: null,
  archived: false,
  other_last_read_at: null,
  other_last_delivered_at: null,
  ...more,
});

/**
 * The title is also the `conversation_id`, so groups with equal titles share an id unless `more`
 * sets one.
 */
export const group = (title: string, more: Partial<ChatListRow> = {}): ChatListRow =>
  chat(title, { kind: 'group', is_group: true, title, other_id: null, other_name: null, member_count: 3, ...more });
