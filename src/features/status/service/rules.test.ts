import { writePref } from '@/foundation/stores/prefs';
import { audienceFrom } from './audience';
import { byPerson } from './grouping';
import { interactionRules, statusInteraction } from './interaction';
import { isForever, mayFriends, mayOutside, mayReply, mayRepost, mayShare } from './rules';
import { sanitizeContent } from './sanitizeContent';
import type { StatusContent, StatusItem } from './types';

test.each([
  ['contacts', 'a b c'],
  ['except', 'a c'],
  ['only', 'x'],
  ['close', 'c y'],
] as const)('with the choice "%s" a status goes to %s', (mode, expected) => {
  const choice = { mode, except: ['b'], only: ['x'], close: ['c', 'y'] };
  expect(audienceFrom(['a', 'b', 'c'], choice).join(' ')).toBe(expected);
});

let minutes = 0;
const item = (user_id: string, group_id: string | null = null, seen = false): StatusItem => {
  minutes += 1;
  const group = { group_id, group_title: group_id && `Group ${group_id}`, group_photo: null };
  const person = { name: user_id.toUpperCase(), phone: '', avatar_path: null };
  const created_at = new Date(Date.UTC(2026, 0, 1, 0, minutes)).toISOString();
  const rest = { kind: 'text', content: {}, media_path: null, views: 0, pinned_until: null } as const;
  return { id: `${minutes}`, user_id, created_at, seen, ...rest, ...group, ...person };
};

test('each poster and each group has one circle; new ones come first, muted ones and the user’s own are separate', () => {
  const feed = [
    item('ada', null, true),
    item('me', null, true),
    item('me', 'family'),
    item('ben'),
    item('cleo', 'family', true),
    item('me', 'muted'),
    item('ben', null, true),
    item('dora'),
    item('eve', 'muted'),
    item('eve', null, true),
  ];
  const { mine, ...lists } = byPerson(feed, 'me', ['g_muted', 'dora', 'me']);
  const shown = Object.entries(lists).map(([list, circles]) => [
    list,
    circles.map(({ name, items }) => `${name} ${items.length}`).join(', '),
  ]);
  expect(Object.fromEntries(shown)).toEqual({
    recent: 'BEN 2',
    viewed: 'EVE 1, Group family 2, ADA 1',
    muted: 'Group muted 2, DORA 1',
  });
  expect(mine).toMatchObject({ key: 'me', items: [{ id: '2' }] });
});

test.each<[StatusContent | null, string]>([
  [{}, 'reply repost friends outside share'],
  [null, 'reply repost friends outside share'],
  [{ rp: 'n' }, 'repost friends outside share'],
  [{ rp: 's', ro: ['me'] }, 'reply repost friends outside share'],
  [{ rp: 's', ro: [] }, 'repost friends outside share'],
  [{ xr: true }, 'reply friends outside share'],
  [{ xf: true, xo: true }, 'reply repost share'],
  [{ xr: true, xf: true, xo: true }, 'reply'],
  [{ ns: true }, 'reply'],
])('a status with %j allows others: %s', (content, expected) => {
  const status = { content, user_id: 'ada' };
  const allowed = {
    reply: mayReply(status, 'me'),
    repost: mayRepost(status),
    friends: mayFriends(status),
    outside: mayOutside(status),
    share: mayShare(status),
  };
  const names = Object.entries(allowed).filter(([, may]) => may);
  expect(names.map(([name]) => name).join(' ')).toBe(expected);
  expect(mayReply(status, 'ada')).toBe(true);
});

test.each([
  ['{}', {}],
  ['{broken', {}],
  ['{"share":false}', { xr: true, xf: true, xo: true }],
  ['{"share":false,"repost":true}', { xf: true, xo: true }],
  ['{"reply":"some","replyOnly":["a"],"outside":false}', { rp: 's', ro: ['a'], xo: true }],
  ['{"reply":"nobody","replyOnly":["a"]}', { rp: 'n' }],
])('the stored choice %s is sent as %j', (stored, expected) => {
  writePref('statusInteraction', stored);
  expect(interactionRules(statusInteraction())).toEqual(expected);
});

test.each([
  ['infinity', true],
  ['294276-12-31T23:59:59.999999+00:00', true],
  ['9999-01-01T00:00:00Z', true],
  ['2031-01-01T00:00:00Z', false],
  [null, false],
])('a moment until %s lasts forever: %s', (until, expected) => {
  expect(isForever(until)).toBe(expected);
});

test('only valid fields of a received status reach the screens', () => {
  const sound = { text: 'Hi', bg: '#1F4A3C', font: 2, ms: 4200, au: true, rp: 's', ro: ['me'] };
  expect(sanitizeContent({ ...sound, constructor: 'x', later: 1 })).toEqual(sound);
  const crafted = {
    text: {},
    bg: ['red'],
    font: 'constructor',
    ms: -1,
    w: Number.NaN,
    au: 'yes',
    ro: 'me',
    parts: '9',
  };
  expect([sanitizeContent(crafted), sanitizeContent(null), sanitizeContent('text')]).toEqual([{}, {}, {}]);
});
