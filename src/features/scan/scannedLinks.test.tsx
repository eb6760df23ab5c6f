import { act, cleanup, fireEvent, render, screen as shown, waitFor } from '@testing-library/react';
import { Redirect, router, Stack } from 'expo-router';
import { ExpoRoot } from 'expo-router/build/ExpoRoot';
import { inMemoryContext } from 'expo-router/build/testing-library/context-stubs';
import { Text } from 'react-native';
import { openLink as openMessageLink } from '@/bubbles/openLink';
import { SITE } from '@/foundation/backend/settings';
import { takeLink } from '@/foundation/links/deferredLink';
import { LanguageProvider } from '@/i18n/engine';
import { PinGuard } from '@/session/PinGuard';
import { setPinDue } from '@/session/pinDue';
import { SessionProvider, useSession } from '@/session/SessionProvider';
import { session } from '@/session/sessionState';
import { HomeGuard } from '@/shell/HomeGuard';
import { redirectSystemPath } from '@/shell/systemLinks';

const screen = (name: string) => () => <Text>{name}</Text>;
const Start = () => <Redirect href={useSession().user ? '/chats' : '/welcome'} />;
const app = inMemoryContext({
  _layout: () => (
    <LanguageProvider>
      <SessionProvider>
        <Stack />
        <HomeGuard />
        <PinGuard />
      </SessionProvider>
    </LanguageProvider>
  ),
  index: Start,
  '(auth)/welcome': screen('welcome'),
  '(tabs)/chats': screen('chats'),
  'pin-check': screen('PIN'),
  'business/catalogue': screen('shop'),
  'pay-confirm': screen('payment'),
  'c/[id]': require('@/screens/c/[id]').default,
  'channel/[id]': require('@/screens/channel/[id]').default,
  'j/[code]': require('@/screens/j/[code]').default,
  'join/[code]': require('@/screens/join/[code]').default,
  'l/[code]': require('@/screens/l/[code]').default,
  'p/[owner]/[id]': require('@/screens/p/[owner]/[id]').default,
  'pay/[user]': require('@/screens/pay/[user]').default,
  'pc/[code]': require('@/screens/pc/[code]').default,
  's/[id]': require('@/screens/s/[id]').default,
  'shop/[id]': require('@/screens/shop/[id]').default,
  'sticker-pack/[id]': require('@/screens/sticker-pack/[id]').default,
  'u/[phone]': require('@/screens/u/[phone]').default,
});

const ID = '0D22D198-52F1-4C0A-9D3E-1F2A3B4C5D6E';
const low = ID.toLowerCase();
const user = { id: low, phone: '+237650000000', name: 'Awa' };

const here = () =>
  `${decodeURIComponent(window.location.pathname)}${window.location.search}${decodeURIComponent(window.location.hash)}`;
const at = (path: string) => waitFor(() => expect(here()).toBe(path));
const signIn = (who: typeof user | null) => act(async () => session.change({ user: who, accountId: who?.id ?? null }));
const go = (path: string) => act(async () => router.push(path as '/'));
/** Opens a link as the router does when the system passes it to the app. */
const openLink = async (path: string) => {
  const place = redirectSystemPath({ path, initial: false });
  if (place) await go(place);
};

async function openApp(who: typeof user | null) {
  render(<ExpoRoot context={app} location="/" />);
  await waitFor(() => expect(session.get().ready).toBe(true));
  await signIn(who);
  await act(async () => router.replace('/'));
  await at(who ? '/chats' : '/welcome');
}

// Nothing that the links refer to exists on the backend, so the app logs warnings.
beforeEach(() => void jest.spyOn(console, 'warn').mockImplementation());
afterEach(async () => {
  await act(async () => setPinDue(false));
  takeLink();
  cleanup();
});

const SHOP = `/business/catalogue?owner=${low}`;
describe.each([
  [`${SITE}/j/ABCDEF12`, '/join/ABCDEF12'],
  ['ruzuvavi://join/ABCDEF12', '/join/ABCDEF12'],
  [`${SITE}/c/${ID}`, `/channel/${low}`],
  [`ruzuvavi://channel/${low}`, `/channel/${low}`],
  [`${SITE}/s/${ID}`, SHOP],
  [`${SITE}/p/${ID}/${ID}`, `${SHOP}&p=${low}`],
  [`ruzuvavi://shop/${ID}?p=${ID}`, `${SHOP}&p=${low}`],
  [`${SITE}/u/237650000001`, '/u/237650000001'],
  ['ruzuvavi://u/@awa.ngono', '/u/@awa.ngono'],
  ['ruzuvavi://pc/ABCDEFGHIJKL', '/pay-confirm?code=ABCDEFGHIJKL'],
  [`ruzuvavi://pay/${low}`, `/pay-confirm?code=${low}`],
  ['ruzuvavi://l/abcdef?k=x%2By', '/l/abcdef#k=x+y'],
  [`ruzuvavi://sticker-pack/${low}?k=xyz`, `/sticker-pack/${low}#k=xyz`],
])('%s', (link, place) => {
  test('opens its screen, and going back leads to the chats', async () => {
    await openApp(user);
    await openLink(link);
    await at(place);
    await act(async () => router.back());
    await at('/chats');
  });

  test('waits for the sign-in', async () => {
    await openApp(null);
    await openLink(link);
    await waitFor(() => expect(here() === '/welcome' || shown.queryByText('Get started')).toBeTruthy());
    const button = shown.queryByText('Get started');
    if (button) fireEvent.click(button);
    await at('/welcome');
    const kept = takeLink();
    // Only the shop links of the web site are remembered.
    if (link.startsWith('ruzuvavi://shop/')) return expect(kept).toBeUndefined();
    await signIn(user);
    await go(kept!);
    await at(place);
  });

  test('waits for the PIN, whether the link came before or after the prompt', async () => {
    await openApp(user);
    await openLink(link);
    await at(place);
    await act(async () => setPinDue(true));
    await at('/pin-check');
    const before = takeLink()!;
    await openLink(link);
    await at('/pin-check');
    const after = takeLink()!;
    await act(async () => setPinDue(false));
    for (const kept of [before, after]) {
      await go(kept);
      await at(place);
    }
  });
});

test('The same links in a message open inside the app; all others open outside', async () => {
  const outside = jest.spyOn(window, 'open').mockReturnValue(null);
  await openApp(user);
  await act(async () => openMessageLink(`${SITE}/j/ABCDEF12`));
  await at('/join/ABCDEF12');
  await act(async () => openMessageLink('https://elsewhere.example/j/ABCDEF12'));
  expect([here(), outside.mock.calls.length]).toEqual(['/join/ABCDEF12', 1]);
});
