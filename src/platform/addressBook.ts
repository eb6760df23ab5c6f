/*
 * Reads names and phone numbers from the device's contacts, either all of them or one picked by
 * the user. `expo-contacts` is imported inside each method, so it loads only when contacts are
 * asked for.
 */
import type { AddressBook, AddressBookEntry } from './types';

interface Details {
  fullName?: string | null;
  phones?: { number?: string | null }[];
}

/**
 * A missing name becomes '', and phones without a number are dropped.
 */
const entryOf = ({ fullName, phones }: Details): AddressBookEntry => ({
  name: fullName?.trim() ?? '',
  numbers: phones?.flatMap(({ number }) => number ?? []) ?? [],
});

export const addressBook: AddressBook = {
  exists: true,
  async read() {
    const { Contact, ContactField } = await import('expo-contacts');
    const contacts = await Contact.getAllDetails([ContactField.FULL_NAME, ContactField.PHONES]);
    return contacts.map(entryOf);
  },
  async chooseOne() {
    const { Contact, ContactField } = await import('expo-contacts');
    const contact = await Contact.presentPicker();
    return contact && entryOf(await contact.getDetails([ContactField.FULL_NAME, ContactField.PHONES]));
  },
};
