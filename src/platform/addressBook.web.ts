/*
 * Lets the user pick contacts where the browser can; reading the whole book gives an empty list.
 */
import type { AddressBook } from './types';

interface ChosenContact {
  name?: string[];
  tel?: string[];
}

/** The Contact Picker API exists only in some mobile browsers. */
const { contacts } = navigator as {
  contacts?: { select(fields: string[], options: { multiple: boolean }): Promise<ChosenContact[]> };
};

async function select(multiple: boolean) {
  // `contacts` can't be undefined here: the methods that call this exist only when it is set.
  const chosen = await contacts!.select(['name', 'tel'], { multiple });
  return chosen.map(({ name, tel }) => ({ name: name?.[0]?.trim() ?? '', numbers: tel ?? [] }));
}

export const addressBook: AddressBook = {
  exists: false,
  read: async () => [],
  ...(contacts && {
    choose: () => select(true),
    chooseOne: async () => (await select(false))[0] ?? null,
  }),
};
