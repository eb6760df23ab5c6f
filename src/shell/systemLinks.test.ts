/*
 * Checks which addresses from outside may open a screen, and when. The tables cover the two
 * translations from address to path: one for links that the system passes in, one for the address
 * a browser starts with. The last test goes through `redirectSystemPath`, which shares the PIN
 * state and the remembered link with these tests, so the order of its steps matters.
 */
import { rememberLink, takeLink } from '@/foundation/links/deferredLink';
import { linkPathOf, startPathOf } from '@/foundation/links/linkPlace';
import { appLink } from '@/foundation/links/links';
import { setPinDue } from '@/session/pinDue';
import { redirectSystemPath } from './systemLinks';

const ID = '0d22d198-52f1-4c0a-9d3e-1f2a3b4c5d6e';

// A row with `undefined` is an address that must not open anything. Accepted links keep only the
// parameters they need: `?k=x&owner=me` becomes `?k=x`. A key after `#` moves into the query and
// is encoded there, so `a+b=` becomes `a%2Bb%3D`.
test.each([
  ['ruzuvavi://join/ABCDEF12', '/join/ABCDEF12'],
  ['https://ruzuvavi.app/j/ABCDEF12', '/j/ABCDEF12'],
  ['https://www.ruzuvavi.app/u/%40awa.ngono', '/u/%40awa.ngono'],
  ['ruzuvavi://u/+237650000000', '/u/+237650000000'],
  [`ruzuvavi://channel/${ID}`, `/channel/${ID}`],
  [`ruzuvavi://shop/${ID}?p=${ID}`, `/shop/${ID}?p=${ID}`],
  [`https://ruzuvavi.app/p/${ID}/${ID}`, `/p/${ID}/${ID}`],
  ['ruzuvavi://l/abc123?k=a%2Bb%3D', '/l/abc123?k=a%2Bb%3D'],
  [`ruzuvavi://sticker-pack/${ID}?k=x&owner=me`, `/sticker-pack/${ID}?k=x`],
  ['ruzuvavi://pc/ABCDEFGHIJKL', '/pc/ABCDEFGHIJKL'],
  // Shared by a browser. The server never sees the key.
  [appLink('l/abc123', 'a+b='), '/l/abc123?k=a%2Bb%3D'],
  ['http://localhost/l/abc123#k=x', '/l/abc123?k=x'],
  ['http://two.localhost/pc/ABCDEFGHIJKL', '/pc/ABCDEFGHIJKL'],
  ['http://localhost.example.com/l/abc123', undefined],
  // Screens of the app itself, in whatever form they are named.
  [`ruzuvavi://chat/${ID}`, undefined],
  ['ruzuvavi://channel/edit?id=1', undefined],
  ['ruzuvavi://forward?su=file%3A%2F%2F%2Fdata%2Fkeys', undefined],
  ['ruzuvavi:///settings/delete-account', undefined],
  ['ruzuvavi://join/../settings/pin', undefined],
  ['ruzuvavi://join/a/b', undefined],
  ['ruzuvavi://admin', undefined],
  ['https://ruzuvavi.app/admin', undefined],
  // Screens build paths with the decoded word. These would place a call or send a file.
  ['ruzuvavi://u/a%2F..%2F..%2Fcall%2Fnew%3Frole%3Dcaller%26conv%3D1', undefined],
  ['ruzuvavi://p/%2e%2E/forward', undefined],
  ['ruzuvavi://p/../forward', undefined],
  ['ruzuvavi://u/%252e%252e%252fforward', undefined],
  ['https://ruzuvavi.app.example.com/j/ABCDEF12', undefined],
  ['https://example.com/?x=ruzuvavi://join/ABCDEF12', undefined],
  ['ruzuvavi:///', undefined],
])('%s opens %s', (address, place) => {
  expect(linkPathOf(address)).toBe(place);
});

// Here a refused address gives the root path instead of `undefined`. `/admin` is accepted,
// although the same page is refused above as a link.
test.each([
  ['/admin', '/admin'],
  ['/link', '/link'],
  ['/u/@awa.ngono', '/u/@awa.ngono'],
  ['/l/abc123#k=x', '/l/abc123?k=x'],
  ['/admin/user?id=1', '/'],
  ['/settings/pin', '/'],
])('%s, typed into the browser, opens %s', (address, place) => {
  expect(startPathOf(address)).toBe(place);
});

test('A link that arrives during the PIN check opens after it', () => {
  // An older link is already waiting. The first `takeLink` below must return the new one, so a
  // later link replaces an earlier one.
  rememberLink('/chat/1');
  setPinDue(true);
  for (const form of ['join', 'j', 'c', 's', 'u', 'l', 'shop', 'pc', 'pay', 'sticker-pack']) {
    // The empty result keeps the current screen, while the path goes to `rememberLink`.
    expect(redirectSystemPath({ path: `ruzuvavi://${form}/ABCDEF12`, initial: false })).toBe('');
    expect(takeLink()).toBe(`/${form}/ABCDEF12`);
  }
  setPinDue(false);
  expect(redirectSystemPath({ path: 'ruzuvavi://join/ABCDEF12', initial: false })).toBe('/join/ABCDEF12');
  // A refused address leaves a running app where it is, but a starting app needs some screen and
  // gets the root.
  expect(redirectSystemPath({ path: 'ruzuvavi://settings/pin', initial: false })).toBe('');
  expect(redirectSystemPath({ path: 'ruzuvavi://settings/pin', initial: true })).toBe('/');
});
