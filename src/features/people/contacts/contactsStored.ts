/** Stores the result of the last address book scan on this device, for the signed-in account. */
import type { FoundPerson } from '@/messaging/chatService';
import { keyValue } from '@/platform/keyValue';

const KEY = 'ruzuvavi.contacts.v1';

/** A contact who has an account. */
export interface ContactMatch extends FoundPerson {
  /** The person's name in the address book. */
  contactName: string;
}

/** A contact without an account. */
export interface ContactInvitee {
  /** The phone number, which is unique in the list. */
  key: string;
  name: string;
  phone: string;
}

/** Both lists are sorted for display. */
export interface SortedContacts {
  friends: readonly ContactMatch[];
  invitees: readonly ContactInvitee[];
}

/** Null if nothing is stored. */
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
