/** What the last reading of the address book gave, kept on this device for the account that uses it. */
import type { FoundPerson } from '@/messaging/chatService';
import { keyValue } from '@/platform/keyValue';

const KEY = 'ruzuvavi.contacts.v1';

/** A contact who has an account. */
export interface ContactMatch extends FoundPerson {
  /** As the address book calls them. */
  contactName: string;
}

/** A contact who has none yet. */
export interface ContactInvitee {
  /** The phone number; nobody else in the list has it. */
  key: string;
  name: string;
  phone: string;
}

/** Both lists are in the order in which they are shown. */
export interface SortedContacts {
  friends: readonly ContactMatch[];
  invitees: readonly ContactInvitee[];
}

/** Null when nothing is kept. */
export async function storedContacts(): Promise<SortedContacts | null> {
  try {
    const kept = JSON.parse((await keyValue.getItem(KEY)) ?? 'null');
    return kept && { friends: listOf(kept.f), invitees: listOf(kept.inv) };
  } catch {
    return null;
  }
}

const listOf = <T>(value: T[] | undefined): T[] => (Array.isArray(value) ? value : []);

export const storeContacts = ({ friends, invitees }: SortedContacts) =>
  keyValue.setItem(KEY, JSON.stringify({ f: friends, inv: invitees }));

export const forgetStoredContacts = () => keyValue.removeItem(KEY);
