import { act, fireEvent, render, screen as shown, waitFor } from '@testing-library/react';
import { router, Stack } from 'expo-router';
import { ExpoRoot } from 'expo-router/build/ExpoRoot';
import { inMemoryContext } from 'expo-router/build/testing-library/context-stubs';
import { Text } from 'react-native';
import { takeLink } from '@/foundation/links/deferredLink';
import { AppWindow } from '@/foundation/ui/AppWindow';
import { Button } from '@/foundation/ui/kit';
import { PinGuard } from '@/session/PinGuard';
import { notePinPassed, setPinDue } from '@/session/pinDue';
import { SessionProvider } from '@/session/SessionProvider';
import { session } from '@/session/sessionState';
import { DoubleTapGuard } from './DoubleTapGuard';
import { HomeGuard } from './HomeGuard';

const screen = (name: string) => () => <Text>{name}</Text>;
const app = inMemoryContext({
  _layout: () => (
    <SessionProvider>
      <Stack />
      <DoubleTapGuard />
      <HomeGuard />
      <PinGuard />
      <AppWindow>
        <Text>sheet</Text>
      </AppWindow>
    </SessionProvider>
  ),
  index: screen('start'),
  '(auth)/welcome': screen('welcome'),
  '(tabs)/chats': screen('chats'),
  'chat/[id]': () => <Button label="Call" onPress={() => {}} />,
  'call/[id]': screen('call'),
  'settings/pin': screen('settings'),
  'join/[code]': () => <Button label="Terms" onPress={() => router.push('/legal/terms' as '/')} />,
  'legal/[doc]': screen('terms'),
  'pin-check': screen('PIN'),
});
const at = (path: string) => waitFor(() => expect(window.location.pathname).toBe(path));
const go = (path: string) => act(async () => router.push(path as '/'));
const user = { id: 'awa', phone: '+237650000000', name: 'Awa' };

test('Nobody gets past the PIN by going back, by a link or by a notification, but calls continue', async () => {
  render(<ExpoRoot context={app} location="/chats" />);
  await waitFor(() => expect(session.get().ready).toBe(true));
  await act(async () => session.change({ user, accountId: user.id }));
  await go('/chats');
  await go('/chat/1?jump=2');
  // Nothing on a new device shows or gets the keyboard until the backend has said whether there is a PIN.
  expect(shown.queryByText('sheet')).toBeNull();
  await at('/chat/1');
  const call = shown.getByRole('button', { name: 'Call' });
  act(() => call.focus());
  expect(document.activeElement).not.toBe(call);
  await act(async () => notePinPassed(user.id));
  expect(shown.queryByText('sheet')).toBeTruthy();
  await act(async () => setPinDue(true));
  await at('/pin-check');
  expect(shown.queryByText('sheet')).toBeNull();
  expect(takeLink()).toBe('/chat/1?jump=2');
  expect(router.canGoBack()).toBe(false);

  for (const path of ['/chats', '/settings/pin']) {
    await go(path);
    await at('/pin-check');
  }
  await go('/call/7');
  await at('/call/7');
  await act(async () => router.back());
  await at('/pin-check');

  await act(async () => setPinDue(false));
  await go('/settings/pin');
  await at('/settings/pin');
});

test('After a sign-out, here or from another device, no screen of the account opens, but links still do', async () => {
  render(<ExpoRoot context={app} location="/chats" />);
  await act(async () => session.change({ user, accountId: user.id }));
  await go('/chats');
  await go('/settings/pin');
  await act(async () => session.change({ user: null, accountId: null }));
  await at('/');
  expect(router.canGoBack()).toBe(false);
  await go('/join/ABCDEF');
  await at('/join/ABCDEF');
  await go('/chat/1');
  await at('/');
});

test('A double tap opens a screen once', async () => {
  render(<ExpoRoot context={app} location="/join/ABCDEF" />);
  const button = await shown.findByRole('button', { name: 'Terms' });
  for (const detail of [1, 2]) await act(async () => void fireEvent.click(button, { detail }));
  await at('/legal/terms');
  await act(async () => router.back());
  await at('/join/ABCDEF');
});
