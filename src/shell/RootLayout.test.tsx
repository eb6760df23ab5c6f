import { act, render, screen, waitFor } from '@testing-library/react';
import { router } from 'expo-router';
import { ExpoRoot } from 'expo-router/build/ExpoRoot';
import { inMemoryContext } from 'expo-router/build/testing-library/context-stubs';
import { useEffect } from 'react';
import { Text } from 'react-native';
import { rememberLink } from '@/foundation/links/deferredLink';
import { setActiveUid } from '@/foundation/stores/account';
import { writePref } from '@/foundation/stores/prefs';
import { session } from '@/session/sessionState';
import { loadFonts } from './fonts.web';
import { RootLayout } from './RootLayout';
import { StartRoute } from './StartRoute';
import { onOfferRestore, services } from './slots';
import { UnknownRoute } from './UnknownRoute';

const app = inMemoryContext({
  _layout: RootLayout,
  index: StartRoute,
  '+not-found': UnknownRoute,
  '(auth)/welcome': () => <Text>welcome</Text>,
  '(tabs)/chats': () => <Text>chats</Text>,
  'call/[id]': () => <Text>call</Text>,
  'join/[code]': () => <Text>group</Text>,
  'l/[code]': () => <Text>meeting</Text>,
  'restore-backup': () => <Text>backup</Text>,
});
const at = (path: string) => waitFor(() => expect(window.location.pathname).toBe(path), { timeout: 5000 });
const signIn = (id: string | null) =>
  act(async () => session.change({ user: id ? { id, phone: '+237650000000', name: id } : null, accountId: id }));

let running = 0;
function Counted() {
  useEffect(() => {
    running += 1;
    return () => {
      running -= 1;
    };
  }, []);
  return null;
}

beforeEach(async () => {
  jest.spyOn(console, 'warn').mockImplementation();
  await loadFonts();
  render(<ExpoRoot context={app} location="/" />);
  await waitFor(() => expect(session.get().ready).toBe(true));
});

test('Services of an account stop when it signs out', async () => {
  services.add('counted', Counted);
  const counts = [];
  for (const id of ['awa', 'bello', null]) {
    await signIn(id);
    counts.push(running);
  }
  expect(counts).toEqual([1, 1, 0]);
});

test('An unknown link leaves the user on the current screen', async () => {
  await signIn('awa');
  await act(async () => router.replace('/chats'));
  await act(async () => router.push('/j/ABCDEF' as '/'));
  await waitFor(() => expect(window.location.pathname).toBe('/chats'));
  expect([screen.getAllByText('chats').length, router.canGoBack()]).toEqual([1, false]);
});

test('Restoring old data ends no call, and the link that led to the sign-in opens afterwards', async () => {
  let hasBackup = true;
  onOfferRestore.add('chatBackup', (_, offer) => hasBackup && offer('/restore-backup'));
  writePref('pinOk.awa', String(Date.now()));
  rememberLink('/join/ABCDEF');
  setActiveUid('awa');
  await signIn('awa');
  await at('/restore-backup');
  for (const call of ['/call/7', '/l/7'] as const) {
    await act(async () => router.push(call));
    await act(() => new Promise((resolve) => setTimeout(resolve, 1500)));
    expect(window.location.pathname).toBe(call);
    await act(async () => router.back());
    await at('/restore-backup');
  }
  hasBackup = false;
  await act(async () => router.replace('/chats'));
  await at('/join/ABCDEF');
});
