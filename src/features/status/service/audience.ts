/** Determines who receives a status. */
import { storedContacts } from '@/features/people';
import { supabase } from '@/foundation/backend/backend';
import { chatList, refresh } from '@/messaging/list/chatList';
import type { ChatListRow } from '@/messaging/types';
import { addressBook } from '@/platform/addressBook';
import { knownStatusPrivacy, type StatusPrivacy, sendUnsent } from './privacy';

const unique = (ids: Iterable<string>) => [...new Set(ids)];

/** People with whom the user has a private one-to-one chat. */
export const chatPartners = (rows: readonly ChatListRow[] | null) =>
  (rows ?? []).filter(
    (row): row is ChatListRow & { other_id: string } => !row.is_group && row.kind !== 'business' && !!row.other_id,
  );

/**
 * The user's contacts, from the address book if this device has one. Browsers only know a few contacts that the user
 * shared, so there chat partners count too.
 */
export async function statusContacts(rows: readonly ChatListRow[] | null): Promise<string[]> {
  const contacts = await storedContacts();
  const known = (contacts?.friends ?? []).map(({ id }) => id);
  return unique(contacts && addressBook.exists ? known : [...known, ...chatPartners(rows).map((row) => row.other_id)]);
}

export function audienceFrom(contacts: readonly string[], { mode, except, only, close }: StatusPrivacy): string[] {
  if (mode === 'only') return only;
  if (mode === 'close') return close;
  return contacts.filter((id) => mode !== 'except' || !except.includes(id));
}

/**
 * The recipients of the user's next status. Rejects when the privacy choice or the chats are unknown, because a guess
 * could reach somebody whom the user excluded.
 */
export async function personalAudience(): Promise<string[]> {
  const privacy = await knownStatusPrivacy();
  // The backend also filters the recipients, by the latest choice that it has received.
  await sendUnsent().catch(() => {});
  if (!chatList.get().chats) await refresh();
  const { chats } = chatList.get();
  if (!chats) throw new Error('the chats are not known yet');
  return audienceFrom(await statusContacts(chats), privacy);
}

/** All other members of the group. */
export async function groupAudience(groupId: string, myId: string): Promise<string[]> {
  const { data } = await supabase
    .from('conversation_members')
    .select('user_id')
    .eq('conversation_id', groupId)
    .throwOnError();
  return data.map(({ user_id }) => user_id).filter((id) => id !== myId);
}
