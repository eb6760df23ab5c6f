/** The people whom the user can choose for a group, a call or a payment. */
import { useMemo } from 'react';
import { searchable } from '@/foundation/text/searchable';
import { useI18n } from '@/i18n/engine';
import { useNamedChats } from '@/messaging/list/ChatsProvider';
import type { ChatListRow } from '@/messaging/types';
import { type ContactMatch, useContacts } from './contacts/contacts';
import { numberContains } from './numberContains';

export interface PersonEntry {
  id: string;
  /** Empty when it is unknown. */
  phone: string;
  /** The name that the person chose; empty when unknown. */
  name: string;
  /** The name by which the user knows the person. */
  label: string;
}

const fromContact = ({ id, phone, name, contactName }: ContactMatch): PersonEntry => ({
  id,
  phone,
  name,
  label: contactName || name,
});

/** Skips shop chats, because shops and their customers know each other only under other names. */
function fromChats(chats: readonly ChatListRow[] | null): PersonEntry[] {
  return (chats ?? []).flatMap(({ is_group, kind, other_id, other_name, other_phone }) => {
    if (is_group || kind === 'business' || !other_id) return [];
    const [name, phone] = [other_name ?? '', other_phone ?? ''];
    return [{ id: other_id, phone, name, label: name || phone }];
  });
}

/** Contacts with an account and the people in the user's chats, without duplicates, sorted by label. */
export function usePeople(): readonly PersonEntry[] {
  const { friends } = useContacts();
  const chats = useNamedChats();
  const { lang } = useI18n();
  // The chat list changes with every message, but the people in it rarely do. As a string they only change when needed.
  const partners = useMemo(() => JSON.stringify(fromChats(chats)), [chats]);
  return useMemo(() => {
    const people = new Map<string, PersonEntry>();
    for (const person of [...friends.map(fromContact), ...(JSON.parse(partners) as PersonEntry[])]) {
      if (!people.has(person.id)) people.set(person.id, person);
    }
    const { compare } = new Intl.Collator(lang);
    return [...people.values()].sort((a, b) => compare(a.label, b.label));
  }, [friends, partners, lang]);
}

const texts = new WeakMap<PersonEntry, string>();

function textOf(person: PersonEntry): string {
  const text = texts.get(person) ?? searchable(person.label);
  texts.set(person, text);
  return text;
}

/** The people whose label or number contains the typed text, in the same order. */
export function searchPeople(people: readonly PersonEntry[], typed: string): readonly PersonEntry[] {
  const query = searchable(typed.trim());
  if (!query) return people;
  return people.filter((person) => textOf(person).includes(query) || numberContains(person.phone, query));
}
