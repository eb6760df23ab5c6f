import type { AddressBook } from './types';

export const addressBook: AddressBook = {
  exists: true,
  async read() {
    const { Contact, ContactField } = await import('expo-contacts');
    const contacts = await Contact.getAllDetails([ContactField.FULL_NAME, ContactField.PHONES]);
    return contacts.map(({ fullName, phones }) => ({
      name: fullName?.trim() ?? '',
      numbers: phones.flatMap(({ number }) => number ?? []),
    }));
  },
};
