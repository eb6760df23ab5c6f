/**
 * Finds out which people in the phone's address book have an account. All screens share one result. It is cached on the
 * device, and the address book is read again after ten minutes at the earliest.
 */
import { useEffect, useMemo } from 'react';
import { logFailure } from '@/foundation/errors';
import { activeUid } from '@/foundation/stores/account';
import { createStore } from '@/foundation/stores/store';
import { permissionServices } from '@/foundation/ui/permissionServices';
import { ensurePermission } from '@/foundation/ui/permissions';
import { useI18n } from '@/i18n/engine';
import { type FoundPerson, findUsersByPhones } from '@/messaging/chatService';
import { addressBook } from '@/platform/addressBook';
import type { AddressBookEntry } from '@/platform/types';
import { useSession } from '@/session/SessionProvider';
import type { AccountProfile } from '@/session/sessionState';
import { syncKnownIfNeeded } from '../privacyExtras';
import { checkJoined, forgetKnown } from './contactsJoined';
import { readNumbers, sortContacts } from './contactsSorted';
import { forgetStoredContacts, type SortedContacts, storeContacts, storedContacts } from './contactsStored';

export type { ContactMatch } from './contactsStored';

const FRESH_MS = 600_000;
const NUMBERS_PER_CALL = 500;

/**
 * "unknown": not checked yet, or there is no address book, as in most browsers. "ask": the app may ask for permission.
 * "denied": only the system settings can grant the permission.
 */
type ContactsStatus = 'unknown' | 'ask' | 'denied' | 'loading' | 'ready' | 'error';

export interface ContactsView extends SortedContacts {
  status: ContactsStatus;
  /** Asks for permission, then reads the address book. Also retries after an error. */
  allow: () => Promise<void>;
}

const NOBODY: SortedContacts = { friends: [], invitees: [] };
const contacts = createStore<SortedContacts & { status: ContactsStatus }>({ ...NOBODY, status: 'unknown' });
const show = (status: ContactsStatus, sorted = NOBODY) => contacts.set({ ...sorted, status });

let scannedAt = 0;
let scanning: { uid: string; done: Promise<void> } | undefined;

/** Browsers can't read the address book, so the contacts that the user picked earlier are used again. */
async function contactsHere(): Promise<AddressBookEntry[]> {
  if (addressBook.exists) return addressBook.read();
  const { friends, invitees } = (await storedContacts()) ?? NOBODY;
  return [
    ...friends.map(({ contactName, phone }) => ({ name: contactName, numbers: [phone] })),
    ...invitees.map(({ name, phone }) => ({ name, numbers: [phone] })),
  ];
}

/** Never rejects. Calls during a scan for the same account share that scan. */
function scan(user: AccountProfile, more: readonly AddressBookEntry[] = []): Promise<void> {
  if (scanning?.uid === user.id) return more.length ? scanning.done.then(() => scan(user, more)) : scanning.done;
  scannedAt = Date.now();
  const own = {
    uid: user.id,
    done: lookForPeople(user, more)
      .catch((error) => {
        logFailure('Looking for contacts', error);
        if (activeUid() === user.id && contacts.get().status === 'loading') show('error');
      })
      .finally(() => {
        if (scanning === own) scanning = undefined;
      }),
  };
  scanning = own;
  return own.done;
}

async function lookForPeople({ id: uid, phone }: AccountProfile, more: readonly AddressBookEntry[]): Promise<void> {
  const book = await readNumbers([...more, ...(await contactsHere())], phone);
  const numbers = [...book.names.keys()];
  const found: FoundPerson[] = [];
  for (let at = 0; at < numbers.length; at += NUMBERS_PER_CALL) {
    found.push(...(await findUsersByPhones(numbers.slice(at, at + NUMBERS_PER_CALL))));
  }
  // Another account may have signed in meanwhile, and it must not see these contacts.
  if (activeUid() !== uid) return;
  const sorted = sortContacts(book, found);
  show('ready', sorted);
  await storeContacts(sorted).catch((error) => logFailure('Keeping the contacts', error));
  if (activeUid() !== uid) return;
  // The contacts picked in a browser are incomplete, so they must not replace the list on the server.
  if (addressBook.exists) {
    syncKnownIfNeeded(
      uid,
      sorted.friends.map(({ id }) => id),
    );
  }
  await checkJoined(sorted.friends).catch((error) => logFailure('Telling who joined', error));
}

/** Shows the cached contacts and reads the address book if they are outdated. Never rejects. */
export async function openContacts(user: AccountProfile): Promise<void> {
  if (!addressBook.exists && !addressBook.choose) return;
  const isOver = () => activeUid() !== user.id;
  const permission = await permissionServices
    .contacts()
    .then((service) => service.status())
    .catch(() => null);
  if (isOver()) return;
  if (!permission?.granted) return show(permission && !permission.canAskAgain ? 'denied' : 'ask');

  if (contacts.get().status !== 'ready') {
    const kept = await storedContacts();
    if (isOver()) return;
    if (!kept && !addressBook.exists) return contacts.get().status === 'unknown' ? show('ask') : undefined;
    // A scan may have ended meanwhile.
    if (contacts.get().status !== 'ready') show(kept ? 'ready' : 'loading', kept ?? NOBODY);
  }
  if (contacts.get().status === 'loading' || Date.now() - scannedAt > FRESH_MS) await scan(user);
}

async function addMore(user: AccountProfile): Promise<void> {
  const chosen = (await addressBook.choose?.().catch(() => [])) ?? [];
  if (!chosen.length || activeUid() !== user.id) return;
  if (contacts.get().status !== 'ready') show('loading');
  await scan(user, chosen);
}

export function useContacts(): ContactsView {
  const { user } = useSession();
  const { t } = useI18n();
  const view = contacts.use();
  useEffect(() => {
    if (user) openContacts(user);
  }, [user]);
  return useMemo(
    () => ({
      ...view,
      async allow() {
        if (!user) return;
        if (!addressBook.exists) return addMore(user);
        const isGranted = await ensurePermission('contacts', t);
        if (activeUid() !== user.id) return;
        show(isGranted ? 'loading' : 'denied');
        if (isGranted) await scan(user);
      },
    }),
    [view, user, t],
  );
}

/** Clears the contacts at sign-out, so that the next account sees none of them. */
export async function forgetContacts(): Promise<void> {
  show('unknown');
  scannedAt = 0;
  await Promise.all([forgetStoredContacts(), forgetKnown()]);
}
