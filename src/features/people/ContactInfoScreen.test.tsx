import { act, cleanup, configure, fireEvent, render, screen, waitFor } from '@testing-library/react';
import { router } from 'expo-router';
import { ExpoRoot } from 'expo-router/build/ExpoRoot';
import * as alerts from '@/foundation/alerts';
import { chatDetails, peopleInfo, startChat } from '@/messaging/chatService';
import { signOut } from '@/session/signOut';
import { appOf, signIn } from '../../../tests/support/testApp';
import { holdAnswers, person } from '../../../tests/support/testPeople';
import { network } from '../../../tests/support/testPhone';
import ContactInfoRoute from '../../screens/contact/[id]';

configure({ asyncUtilTimeout: 10_000 });

const app = appOf({
  'contact/[id]': ContactInfoRoute,
  chats: () => null,
  me: () => null,
});
const press = async (name: string | RegExp) => {
  const button = await screen.findByRole('button', { name });
  await act(async () => void fireEvent.click(button));
};

beforeEach(async () => {
  await signIn();
});
afterEach(async () => {
  network.setOnline(true);
  network.disturb();
  await act(signOut);
  cleanup();
  jest.restoreAllMocks();
});

test('Muting a person whose page was opened from a shop chat mutes the direct chat, never the shop chat', async () => {
  const ben = await person('Ben', { withKeys: false });
  const shop = crypto.randomUUID();
  const changed: string[] = [];
  network.disturb((address) => {
    if (address.includes('conversation_members')) changed.push(address);
    // Until the first change, the page only asks about the shop chat.
    if (address.includes('chat_details') && !changed.length) return Response.json({ kind: 'business', members: [] });
    return undefined;
  });
  render(<ExpoRoot context={app} location={`/contact/${ben.id}?conv=${shop}`} />);
  await screen.findByRole('heading', { name: 'Ben' });
  await press(/^Mute notifications/);
  await press('Always');
  await waitFor(() => expect(changed).toHaveLength(1));
  const conv = await startChat(ben.id);
  expect(changed[0]).toContain(conv);
  expect((await chatDetails(conv))!.me.mutedUntil).toMatch(/^2999/);
  await screen.findByRole('button', { name: /^Mute notifications.*On$/ });
});

test('A person whose page was opened offline can be blocked as soon as the network is back', async () => {
  const ben = await person('Ben', { withKeys: false });
  network.setOnline(false);
  render(<ExpoRoot context={app} location={`/contact/${ben.id}`} />);
  await screen.findByRole('heading', { name: 'Contact info' });
  await act(async () => network.setOnline(true));
  jest.spyOn(alerts, 'confirm').mockImplementation((_t, { onConfirm }) => void onConfirm());
  await press('Block Ben');
  await screen.findByRole('button', { name: 'Unblock Ben' });
  expect(await peopleInfo([ben.id])).toMatchObject([{ blocked_by_me: true }]);
});

test('Deleting the chat leads to the chat list, unless the user has opened another screen meanwhile', async () => {
  const ben = await person('Ben', { withKeys: false });
  const conv = await startChat(ben.id);
  jest.spyOn(alerts, 'confirm').mockImplementation((_t, { onConfirm }) => void onConfirm());
  const path = () => window.location.pathname;
  render(<ExpoRoot context={app} location={`/contact/${ben.id}?conv=${conv}`} />);
  await screen.findByRole('heading', { name: 'Ben' });
  await press('Delete chat');
  await waitFor(() => expect(path()).toBe('/chats'));

  await act(async () => router.push(`/contact/${ben.id}?conv=${conv}`));
  await screen.findByRole('heading', { name: 'Ben' });
  const release = holdAnswers((address, method) => method === 'PATCH' && address.includes('conversation_members'));
  await press('Delete chat');
  await act(async () => router.push('/me'));
  await waitFor(() => expect(path()).toBe('/me'));
  release();
  await act(() => new Promise((resolve) => setTimeout(resolve, 300)));
  expect(path()).toBe('/me');
});
