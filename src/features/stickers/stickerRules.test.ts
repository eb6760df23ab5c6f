import { gifHosts, pageOf, searchText } from './gifs/gifRules';
import { linesOf } from './making/captionLook';
import { sniff } from './making/sniff';
import { stickerErrorText } from './making/stickerErrors';
import { NotAPicture, StickerTooBig } from './making/stickerFile';
import { packLink, parsePackLink } from './packs/packLinks';
import { capOr, moved, newPlaces, parseHeld, sortPacks } from './packs/packRules';
import { NoKeysError, type Sticker, StickerCapError, type StickerPack } from './packs/types';
import { openPack, PHONE_ONLY, packCells, recentCells } from './tray/cells';

const bytes = (text: string, length = text.length) =>
  Uint8Array.from({ length }, (_, index) => text.charCodeAt(index) || 0);
const FRAME = '\x21\xf9\x04';
const webp = (header: string, flags: number) => `RIFF....WEBP${header}....${String.fromCharCode(flags)}`;

test.each([
  ['a GIF that moves', bytes(`GIF89a.......${FRAME}....${FRAME}..`), 'gif', true],
  ['a GIF of one picture', bytes(`GIF87a.......${FRAME}........`), 'gif', false],
  ['a WebP that moves', bytes(webp('VP8X', 0x12)), 'webp', true],
  ['a WebP whose header is cut off', bytes(webp('VP8X', 2).slice(0, 20)), 'webp', false],
  ['a WebP without the flag', bytes(webp('VP8X', 0x10)), 'webp', false],
  ['a simple WebP', bytes(webp('VP8 ', 2)), 'webp', false],
  ['a PNG', bytes('\x89PNG\r\n\x1a\n'), 'png', false],
  ['a photo', bytes('\xff\xd8\xff\xe0'), 'jpeg', false],
  ['a text', bytes('Hello, I am a GIF'), 'other', false],
  ['nothing', bytes(''), 'other', false],
])('%s is recognised by its bytes', (_, file, type, animated) => {
  expect(sniff(file)).toEqual({ type, animated });
});

const ID = '0a1b2c3d-1111-4222-8333-444455556666';
const KEY = `${'Ab3_-'.repeat(8)}xyz`;

test.each([
  [packLink(ID, KEY), { id: ID, k: KEY }],
  [`Look: ${packLink(ID, KEY).replace(ID, ID.toUpperCase())}, nice`, { id: ID, k: KEY }],
  [`RUZUVAVI://STICKER-PACK/${ID}?K=${KEY}`, { id: ID, k: KEY }],
  [packLink(ID, `${KEY.slice(1)} `), null],
  [packLink('no-pack', KEY), null],
  ['', null],
  [undefined, null],
])('Finding the pack link in %j', (text, link) => {
  expect(parsePackLink(text)).toEqual(link);
});

const sticker = (id: string, pos: number): Sticker => ({ id, pos, emoji: null }) as Sticker;
const pack = (id: string, created_at: string, stickers: Sticker[] = [], kind: StickerPack['kind'] = 'mine') =>
  ({ id, name: id, kind, created_at, stickers }) as StickerPack;

test('The saved pack comes first, then the others by creation time, and stickers are sorted by position', () => {
  const [late, saved, early] = [
    pack('late', '2'),
    pack('saved', '3', [sticker('b', 2), sticker('a', 1)], 'saved'),
    pack('early', '1'),
  ];
  const sorted = sortPacks([late, saved, early]);
  expect(sorted.map(({ id }) => id)).toEqual(['saved', 'early', 'late']);
  expect(sorted[0]!.stickers.map(({ id }) => id)).toEqual(['a', 'b']);
  expect(parseHeld(JSON.stringify({ u: 'me', packs: [late] }))).toMatchObject({ u: 'me', packs: [{ id: 'late' }] });
  for (const damaged of ['', '{', 'null', '[]', '{"u":1,"packs":[]}', '{"u":"me"}', '{"u":"me","packs":[null]}']) {
    expect(parseHeld(damaged)).toBeNull();
  }
});

test('A sticker moves by one place or to the start, and others keep their order', () => {
  const ids = ['1', '2', '3', '4', '5'];
  expect(
    [moved(ids, '3', 1), moved(ids, '3', 3), moved(ids, '3', 0), moved(ids, '5', 9)].map((order) => order.join('')),
  ).toEqual(['13245', '12435', '31245', '12345']);
  const places = newPlaces(pack('p', '', [sticker('a', 1), sticker('b', 2), sticker('c', 3)]), ['c', 'a']);
  expect([...places]).toEqual([
    ['a', 2],
    ['b', 1002],
    ['c', 1],
  ]);
});

test('Each kind of error has its own text, whatever its message says', () => {
  const t = new Proxy({}, { get: (_, key) => key }) as Parameters<typeof stickerErrorText>[1];
  const cases: [unknown, string][] = [
    [new StickerCapError('packs'), 'stkPackCap'],
    [new StickerCapError('stickers'), 'stkStickerCap'],
    [new StickerTooBig(), 'stkTooBig'],
    [new NotAPicture(), 'stkNotPicture'],
    [new NoKeysError(), 'stkNeedKeys'],
    [new Error('sticker too big'), 'actionFailed'],
    [undefined, 'actionFailed'],
    [capOr({ message: 'stickers_cap' }, 'stickers'), 'stkStickerCap'],
    [capOr({ message: 'refused', hint: 'Limit reached' }, 'packs'), 'stkPackCap'],
    [capOr({ message: 'locked' }, 'packs'), 'actionFailed'],
  ];
  for (const [error, text] of cases) expect(stickerErrorText(error, t)).toBe(text);
});

test('The tray offers only the stickers that the chat allows', () => {
  const own = pack('own', '1', [sticker('x', 1)]);
  const recent = ['lib:x', 'lib:gone', 'file:///a.webp', 'e:😂', 'e:nothing', 't:merci'];
  const shelf = { packs: [own], recent, phoneOnly: ['file:///a.webp'], hasFiles: true };
  const kinds = (hasFiles: boolean) => recentCells({ ...shelf, hasFiles }).map(({ kind }) => kind);
  expect(kinds(true)).toEqual(['library', 'file', 'builtIn', 'builtIn']);
  expect(kinds(false)).toEqual(['builtIn', 'builtIn']);
  expect([openPack(shelf, null), openPack(shelf, PHONE_ONLY)]).toEqual([own, PHONE_ONLY]);
  expect(openPack({ ...shelf, packs: [] }, null)).toBe(PHONE_ONLY);
  const empty = { ...shelf, packs: [], phoneOnly: [] };
  expect(packCells(empty, openPack(empty, null))).toEqual([{ kind: 'add', pack: null }]);
});

const isAllowed = gifHosts(['media#.giphy.com', 'i.giphy.com', '*.klipy.com']);
test.each([
  ['https://media.giphy.com/a.gif', true],
  ['https://media12.giphy.com/a.gif', true],
  ['https://i.giphy.com/a.gif', true],
  ['https://klipy.com/a.gif', true],
  ['https://static1.klipy.com/a.gif', true],
  ['http://media.giphy.com/a.gif', false],
  ['https://www.giphy.com/a.gif', false],
  ['https://media.giphy.com.example/a.gif', false],
  ['https://mediaxgiphy.com/a.gif', false],
  ['https://evilklipy.com/a.gif', false],
  ['https://user@example.org/media.giphy.com', false],
  ['media.giphy.com/a.gif', false],
  [7, false],
])('Whether a GIF may come from %s: %s', (address, allowed) => {
  expect(isAllowed(address)).toBe(allowed);
});

test('Invalid GIFs are dropped from a page of results', () => {
  const good = { id: '1', url: 'https://i.giphy.com/1', preview_url: 'https://media.giphy.com/1', width: 2, height: 3 };
  const bad = [{ id: 1 }, { width: 0 }, { url: 'http://i.giphy.com/1' }, { preview_url: undefined }, { height: 'x' }];
  const items = [...bad.map((wrong) => ({ ...good, ...wrong })), null, good];
  expect(pageOf({ items, next: 24 })).toEqual({ items: [good], next: 24 });
  expect(pageOf({ next: '24' })).toEqual({ items: [], next: null });
  expect(searchText(`  thank \n\t you ${'x'.repeat(40)}`)).toBe(`thank you ${'x'.repeat(40)}`);
  expect(searchText(`${'x'.repeat(49)}😂`)).toBe('x'.repeat(49));
});

test('A caption breaks between words and has three lines at most', () => {
  const pieces = (text: string) => text.split(/(?<= )/);
  const fits = (line: string) => line.length <= 7;
  expect(linesOf(pieces('On dit quoi ?'), fits)).toEqual(['On dit', 'quoi ?']);
  expect(linesOf(pieces('one two six ten far'), fits)).toEqual(['one two', 'six ten', 'far']);
  expect(linesOf(pieces('one two six ten far out too'), fits)).toBeNull();
  expect(linesOf(pieces('a wonderful day'), fits)).toBeNull();
});
