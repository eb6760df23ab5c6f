import { stringsFor } from '@/i18n/engine';
import type { StatusContent, StatusItem } from '../service';
import { firstUnseen, isTapBack, itemMs, itemsOf, keysAround } from './playing';
import { replyBody, shareParams } from './replies';

const status = (fields: Partial<StatusItem>): StatusItem => ({
  id: 's',
  user_id: 'ada',
  kind: 'text',
  content: {},
  media_path: null,
  created_at: '2026-01-01T00:00:00Z',
  seen: false,
  views: 0,
  pinned_until: null,
  group_id: null,
  group_title: null,
  group_photo: null,
  name: 'Ada',
  phone: '',
  avatar_path: null,
  ...fields,
});

test.each<[string, Partial<StatusItem>, number]>([
  ['a text', {}, 6000],
  ['a photo that says it lasts', { kind: 'image', content: { ms: 90_000 } }, 6000],
  ['a film', { kind: 'video', content: { ms: 8200 } }, 8200],
  ['a long film', { kind: 'video', content: { ms: 90_000 } }, 60_000],
  ['a film without a length', { kind: 'video', content: { ms: 0 } }, 15_000],
  ['a film that can’t be read', { kind: 'video', content: null }, 15_000],
])('%s is shown for the right time', (_, fields, ms) => {
  expect(itemMs(status(fields))).toBe(ms);
});

const feed = [
  status({ id: '1', user_id: 'ben', seen: true }),
  status({ id: '2', created_at: '2026-01-03T00:00:00Z' }),
  status({ id: '3', user_id: 'ben', group_id: 'choir', created_at: '2026-01-02T00:00:00Z' }),
  status({ id: '4', seen: true, created_at: '2026-01-01T00:00:00Z' }),
  status({ id: '5', user_id: 'me', group_id: 'choir', created_at: '2026-01-02T00:00:00Z' }),
  status({ id: '6', user_id: 'me' }),
];

test.each([
  ['ada', '2 4', 'ada g_choir ben'],
  ['g_choir', '3 5', 'ada g_choir ben'],
  ['ben', '1', 'ada g_choir ben'],
  ['me', '6', 'me'],
  ['gone', '', 'gone'],
])('"%s" shows %s in the order of the feed, beside %s', (key, ids, keys) => {
  expect(
    itemsOf(feed, key)
      .map(({ id }) => id)
      .join(' '),
  ).toBe(ids);
  expect(keysAround(feed, key, 'me').join(' ')).toBe(keys);
});

test('Playback begins with the first unseen status, or with the first one if all were seen', () => {
  const seen = (...flags: boolean[]) => firstUnseen(flags.map((one) => status({ seen: one })));
  expect([seen(true, true, false, true, false), seen(false, true), seen(true, true)]).toEqual([2, 0, 0]);
});

test.each([
  [0.3, false, true],
  [0.5, false, false],
  [0.3, true, false],
  [0.5, true, true],
  [0.8, true, true],
])('a tap at %s of the width (right to left: %s) goes back: %s', (x, isRightToLeft, isBack) => {
  expect(isTapBack(x * 360, 360, isRightToLeft)).toBe(isBack);
});

test.each<[string, Partial<StatusItem>, string]>([
  ['a long text', { content: { text: 'x'.repeat(100) } }, 'x'.repeat(80)],
  ['a text with an emoji at the cut', { content: { text: `${'x'.repeat(79)}🎉` } }, 'x'.repeat(79)],
  ['a text that can’t be read', { content: null }, ''],
  ['a photo that can’t be read', { kind: 'image', content: null }, '📷 Photo'],
  ['a film with a caption', { kind: 'video', content: { text: 'Waves' } }, '🎬 Video'],
  ['a voice status', { kind: 'video', content: { au: true } }, '🎤 Voice message'],
])('A reply to %s quotes the status', (_, fields, preview) => {
  expect(replyBody(' So nice! ', status(fields), stringsFor('en'), 'en')).toBe(`So nice!\n\n↩ Status: ${preview}`);
});

test.each<[StatusItem['kind'], StatusContent, object]>([
  ['text', { text: 'Hello', bg: '#1F4A3C' }, { sk: 'text', su: '', stx: 'Hello', sw: '0', sh: '0', sms: '0' }],
  [
    'video',
    { au: true, text: '', w: 0, h: 0, ms: 4200 },
    { sk: 'voice', su: 'file', stx: '', sw: '0', sh: '0', sms: '4200' },
  ],
  ['image', { text: 'Sea', w: 640, h: 480 }, { sk: 'image', su: 'file', stx: 'Sea', sw: '640', sh: '480', sms: '0' }],
])('A %s status is forwarded with the parameters %j', (kind, content, expected) => {
  expect(shareParams(status({ kind, content }), kind === 'text' ? undefined : 'file')).toEqual(expected);
});
