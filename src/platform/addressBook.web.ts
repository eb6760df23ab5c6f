import type { AddressBook } from './types';

export const addressBook: AddressBook = { exists: false, read: async () => [] };
