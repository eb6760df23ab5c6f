/** Sorts the address book into people who have an account and people who can be invited. */
import { inSlices } from '@/foundation/timing/slices';
import type { FoundPerson } from '@/messaging/chatService';
import type { AddressBookEntry } from '@/platform/types';
import { formatPhone, numberReader } from '@/session/phoneNumbers';
import type { ContactInvitee, SortedContacts } from './contactsStored';

interface BookNumbers {
  /** The name in the address book for each number. If contacts share a number, the first one counts. */
  names: ReadonlyMap<string, string>;
  /** Every contact with a phone number, listed under the first one. */
  contacts: readonly ContactInvitee[];
}

/** `own` is the user's number, which many people keep as a contact too. */
export async function readNumbers(book: readonly AddressBookEntry[], own: string): Promise<BookNumbers> {
  const read = numberReader(own);
  const names = new Map<string, string>();
  const contacts: ContactInvitee[] = [];
  await inSlices(book, ({ name, numbers }) => {
    const phones = numbers.map(read).filter((phone) => phone !== null && phone !== own) as string[];
    for (const phone of phones) if (!names.has(phone)) names.set(phone, name || formatPhone(phone));
    const [first] = phones;
    if (first) contacts.push({ key: first, name: name || first, phone: first });
  });
  return { names, contacts };
}

/** `found` holds the people who have an account with one of the numbers. */
export function sortContacts({ names, contacts }: BookNumbers, found: readonly FoundPerson[]): SortedContacts {
  const { compare } = new Intl.Collator();
  const taken = new Set(found.map(({ phone }) => phone));
  const invitees = contacts.filter(({ phone }) => !taken.has(phone) && taken.add(phone));
  return {
    friends: found
      .map((person) => ({ ...person, contactName: names.get(person.phone) ?? person.name }))
      .sort((a, b) => compare(a.contactName, b.contactName)),
    invitees: invitees.sort((a, b) => compare(a.name, b.name)),
  };
}
