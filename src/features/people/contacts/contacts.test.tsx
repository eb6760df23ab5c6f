import { act, configure, renderHook, waitFor } from '@testing-library/react';
import type { ReactNode } from 'react';
import { LanguageProvider } from '@/i18n/engine';
import { isUnknownBlocked, updatePrivacyExtra } from '@/messaging/chatService';
import { addressBook } from '@/platform/addressBook';
import { keyValue } from '@/platform/keyValue';
import { notifications } from '@/platform/notifications';
import type { AddressBookEntry } from '@/platform/types';
import { setExtra } from '@/session/extras';
import { SessionProvider } from '@/session/SessionProvider';
import { signOut } from '@/session/signOut';
import { holdAnswers, type Person, person } from '../../../../tests/support/testPeople';
import { network } from '../../../../tests/support/testPhone';
import { setBlockUnknown, usePrivacyExtra } from '../privacyExtras';
import { useContacts } from './contacts';
import { setJoinedAlert } from './contactsJoined';
import '../register';
import { signIn } from '../../../../tests/support/testApp';

configure({ asyncUtilTimeout: 10_000 });

/** The phone's address book; browsers have none. */
let book: AddressBookEntry[] = [];
const read = jest.fn(async () => book);
Object.assign(addressBook, { exists: true, read });

const contact = (name: string, ...numbers: string[]): AddressBookEntry => ({ name, numbers });
const contactOf = (someone: Person, name = someone.id) => contact(name, someone.phone);

const App = ({ children }: { children: ReactNode }) => (
  <LanguageProvider>
    <SessionProvider>{children}</SessionProvider>
  </LanguageProvider>
);
const openList = () => renderHook(useContacts, { wrapper: App });
const isReady = (list: ReturnType<typeof openList>) => waitFor(() => expect(list.result.current.status).toBe('ready'));

afterEach(async () => {
  network.disturb();
  await act(signOut);
  jest.restoreAllMocks();
  read.mockClear();
  book = [];
});

test('The address book is split into friends and people to invite, and shows at once the next time', async () => {
  const [rose, ben] = [await person('Rose N.', { withKeys: false }), await person('Ben', { withKeys: false })];
  const own = await act(() => signIn());
  book = [
    contact('Zoé', ben.phone.replace('+237', ''), '+33 6 12 34 56 78'),
    contact('Maman', rose.phone.replace(/(\d{3})/g, ' $1')),
    contact('Me', own.phone),
    contact('Taxi', '8055', 'no number'),
    contact('', '+33 6 98 76 54 32'),
    contact('Paul', '699 11 22 33', '699 44 55 66'),
    contact('Paul at work', '+237699112233'),
    contact('Élise', '+33 6 11 11 11 11', ben.phone),
  ];
  const first = openList();
  await isReady(first);
  const { friends, invitees } = first.result.current;
  expect(friends).toEqual([
    { id: rose.id, name: 'Rose N.', phone: rose.phone, contactName: 'Maman' },
    { id: ben.id, name: 'Ben', phone: ben.phone, contactName: 'Zoé' },
  ]);
  expect(invitees.map(({ name, phone }) => [name, phone])).toEqual([
    ['+33698765432', '+33698765432'],
    ['Élise', '+33611111111'],
    ['Paul', '+237699112233'],
  ]);

  first.unmount();
  const seen: unknown[] = [];
  renderHook(() => seen.push(useContacts().friends), { wrapper: App });
  await act(async () => {});
  expect(seen[0]).toBe(friends);
  expect(read).toHaveBeenCalledTimes(1);
});

test('A contact search that ends after sign-out leaves no data for the next account', async () => {
  const ben = await person('Ben', { withKeys: false });
  await act(() => signIn());
  await setJoinedAlert(true);
  book = [contactOf(ben)];
  const asked: string[] = [];
  network.disturb((address) => void asked.push(address));
  const release = holdAnswers((address) => address.includes('find_users_by_phone'));
  const list = openList();
  await waitFor(() => expect(asked.join()).toContain('find_users_by_phone'));
  await act(signOut);
  release();
  await act(() => new Promise((resolve) => setTimeout(resolve, 200)));
  expect(list.result.current).toMatchObject({ status: 'unknown', friends: [] });
  expect((await keyValue.getAllKeys()).filter((key) => key.startsWith('ruzuvavi.contacts'))).toEqual([]);
  expect(asked.join()).not.toContain('known_contacts');
});

test('Alerts about contacts who joined cover only new ones, and none follow the first scan', async () => {
  const told: string[] = [];
  jest.spyOn(notifications, 'show').mockImplementation(async (_, { body }) => void told.push(body));
  const people = await Promise.all(['1', '2', '3', '4'].map((name) => person(name, { withKeys: false })));
  await act(() => signIn());
  const list = openList();
  const look = async (...names: string[]) => {
    book = names.map((name, i) => contactOf(people[i]!, name));
    await act(() => list.result.current.allow());
  };
  await look('Maman');
  await setJoinedAlert(true);
  await look('Maman', 'Ben');
  expect(told).toEqual([]);
  await look('Maman', 'Ben', 'Zoé');
  expect(told).toEqual(['Zoé is now on Ruzuvavi']);
  await look('Maman', 'Ben', 'Zoé', 'Paul');
  await look('Maman');
  await look('Maman', 'Ben', 'Zoé');
  expect(told.slice(1)).toEqual(['Paul is now on Ruzuvavi', '2 of your contacts joined Ruzuvavi']);
  await setJoinedAlert(false);
});

test('A user who blocks strangers gets new chats from contacts only', async () => {
  const [friend, late, stranger] = await Promise.all(
    ['Friend', 'Late', 'Stranger'].map((name) => person(name, { withKeys: false })),
  );
  const { id } = await act(() => signIn());
  expect(await setBlockUnknown(id, true)).toEqual({ ok: true, noContacts: true });
  expect(await setBlockUnknown(id, false)).toEqual({ ok: true });
  book = [contactOf(friend!)];
  const list = openList();
  await isReady(list);

  expect(await setBlockUnknown(id, true)).toEqual({ ok: true, noContacts: false });
  const refusal = (who?: Person) => who!.chats.startChat(id).then(() => null, isUnknownBlocked);
  expect([await refusal(friend), await refusal(stranger), await refusal(late)]).toEqual([null, true, true]);
  book.push(contactOf(late!));
  await act(() => list.result.current.allow());
  await waitFor(async () => expect(await refusal(late)).toBeNull());
});

test('Silencing unknown callers uploads the contacts, and turning it off deletes them from the server', async () => {
  const friend = await person('Friend', { withKeys: false });
  await act(() => signIn());
  book = [contactOf(friend)];
  await isReady(openList());
  const told: string[] = [];
  network.disturb((address) => void told.push(/\w+_known_contacts/.exec(address)?.[0] ?? ''));
  setExtra('silenceUnknown', true);
  await waitFor(() => expect(told).toContain('sync_known_contacts'));
  setExtra('silenceUnknown', false);
  await waitFor(() => expect(told).toContain('clear_known_contacts'));
});

test('Uploaded contacts are deleted from the server when blocking strangers could not be switched on', async () => {
  const friend = await person('Friend', { withKeys: false });
  const { id } = await act(() => signIn());
  book = [contactOf(friend)];
  const list = openList();
  await isReady(list);
  network.disturb((address) => (address.includes('/profiles') ? 'unsent' : undefined));
  expect(await setBlockUnknown(id, true)).toEqual({ ok: false });
  network.disturb();
  const answered: string[] = [];
  const stopListening = holdAnswers((address) => !answered.push(address));
  await act(() => list.result.current.allow());
  await waitFor(() => expect(answered.join()).toContain('clear_known_contacts'));
  stopListening();
  // The server no longer knows any contacts.
  await updatePrivacyExtra(id, { block_unknown: true });
  await expect(friend.chats.startChat(id)).rejects.toThrow('unknown_blocked');
});

test('After failed changes, the default timer shown is the one that the server has', async () => {
  await act(() => signIn());
  const privacy = renderHook(usePrivacyExtra, { wrapper: App }).result;
  const change = (...choices: number[]) =>
    act(() => Promise.all(choices.map((secs) => privacy.current.setDefaultTimer(secs))));
  expect(await change(86_400)).toEqual([true]);
  network.disturb((address) => (address.includes('/profiles') ? 'unsent' : undefined));
  expect(await change(604_800, 7_776_000)).toEqual([false, false]);
  expect(privacy.current.extra.defaultDisappearSecs).toBe(86_400);
});
