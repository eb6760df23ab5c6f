/** Builds the rows of the list in which the user starts a chat. */
import type { Dictionary } from '@/i18n/en';
import type { ChatListRow } from '@/messaging/types';
import type { SortedContacts } from './contactsStored';

export interface PersonLine {
  kind: 'person';
  key: string;
  /** Empty when only the number is known. */
  name: string;
  /** May be empty too. */
  phone: string;
  /** The name that the person chose, if the user knows them by another one. */
  alias?: string;
}

export interface InviteeLine {
  kind: 'invitee';
  key: string;
  name: string;
  phone: string;
}

/** `isFirst` and `isLast` refer to the row's section. */
export type ContactRow =
  { kind: 'title'; key: string } | ((PersonLine | InviteeLine) & { isFirst: boolean; isLast: boolean });

export function contactRows(
  { friends, invitees }: SortedContacts,
  chats: readonly ChatListRow[] | null,
  t: Dictionary,
  lang: string,
): ContactRow[] {
  const known = new Set(friends.map(({ id }) => id));
  const { compare } = new Intl.Collator(lang);
  const partners = (chats ?? []).flatMap(({ is_group, kind, other_id, other_name, other_phone }): PersonLine[] =>
    is_group || kind === 'business' || !other_id || known.has(other_id)
      ? []
      : [{ kind: 'person', key: other_id, name: other_name ?? '', phone: other_phone ?? '' }],
  );
  return [
    ...section(
      t.contactsOnRuzu,
      friends.map(({ id, name, contactName, phone }) => ({
        kind: 'person',
        key: id,
        name: contactName,
        phone,
        alias: name && name !== contactName ? name : undefined,
      })),
    ),
    ...section(
      t.recentChats,
      partners.sort((a, b) => compare(a.name || a.phone, b.name || b.phone)),
    ),
    ...section(
      t.contactsInvite,
      invitees.map((invitee) => ({ kind: 'invitee', ...invitee })),
    ),
  ];
}

function section(title: string, lines: readonly (PersonLine | InviteeLine)[]): ContactRow[] {
  if (!lines.length) return [];
  const last = lines.length - 1;
  return [
    { kind: 'title', key: title },
    ...lines.map((line, at) => ({ ...line, isFirst: at === 0, isLast: at === last })),
  ];
}
