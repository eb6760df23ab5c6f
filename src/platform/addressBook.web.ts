import type { AddressBook } from './types';

interface ChosenContact {
  name?: string[];
  tel?: string[];
}

/** Some browsers on phones have it. */
const { contacts } = navigator as {
  contacts?: { select(fields: string[], options: { multiple: boolean }): Promise<ChosenContact[]> };
};

export const addressBook: AddressBook = {
  exists: false,
  read: async () => [],
  ...(contacts && {
    async choose() {
      const chosen = await contacts.select(['name', 'tel'], { multiple: true });
      return chosen.map(({ name, tel }) => ({ name: name?.[0]?.trim() ?? '', numbers: tel ?? [] }));
    },
  }),
};
