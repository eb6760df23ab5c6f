import { act, render, screen, waitFor } from '@testing-library/react';
import { router } from 'expo-router';
import { ExpoRoot } from 'expo-router/build/ExpoRoot';
import { inMemoryContext } from 'expo-router/build/testing-library/context-stubs';
import { useEffect } from 'react';
import { Text } from 'react-native';
import { session } from '@/session/sessionState';
import { loadFonts } from './fonts.web';
import { RootLayout } from './RootLayout';
import { StartRoute } from './StartRoute';
import { services } from './slots';
import { UnknownRoute } from './UnknownRoute';

const app = inMemoryContext({
  _layout: RootLayout,
  index: StartRoute,
  '+not-found': UnknownRoute,
  '(auth)/welcome': () => <Text>welcome</Text>,
  '(tabs)/chats': () => <Text>chats</Text>,
});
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
