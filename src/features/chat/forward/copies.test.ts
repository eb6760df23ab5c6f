import type { Message } from '@/messaging/types';
import { copyFor, mostChats } from './copies';

const source = (fields: Partial<Message>): Message => ({
  id: 'm',
  conversation_id: 'family',
  sender_id: 'awa',
  kind: 'text',
  body: 'hello',
  created_at: '2025-03-01T10:00:00Z',
  ...fields,
});
const copy = (fields: Partial<Message>) => copyFor('work', source(fields), { id: 'new', at: 0, lang: 'fr' });

test('A forwarded copy has the content of the message, and nothing about where it came from', () => {
  const { message } = copy({ reply_to: 'q', mentions: ['ben'], meta: { pq: { n: 'Ben', t: 'secret' }, hd: true } });
  expect(message).toEqual({
    id: 'new',
    conversation_id: 'work',
    created_at: '1970-01-01T00:00:00.000Z',
    kind: 'text',
    body: 'hello',
    duration_ms: null,
    width: null,
    height: null,
    forwarded: true,
    meta: { hd: true, fwd: 1 },
  });
  const place = copy({ kind: 'location', body: '4.05,9.7', meta: { live: { key: 'k', until: 1 } } });
  expect(place.message.meta).toEqual({ fwd: 1 });
  const card = { accent: 'safety', en: { t: 'News', b: 'Text', c: '' }, fr: { t: 'Infos', b: 'Texte', c: '' } };
  const official = copy({ kind: 'official', body: JSON.stringify(card) });
  expect(official.message).toMatchObject({ kind: 'text', body: 'Infos\n\nTexte' });
});

test('Stored files are copied with their keys, but only if they belong to the chat of the message', () => {
  const film = (thumb: string) =>
    copy({ kind: 'video', media_path: 'family/film.mp4', meta: { thumb, tk: 'key', fk: 'lock', parts: 3 } });
  const { message, options } = film('family/face.jpg');
  expect(options.copy).toEqual({ path: 'family/film.mp4', thumb: 'family/face.jpg', parts: 3 });
  expect(message.meta).toEqual({ tk: 'key', fk: 'lock', parts: 3, fwd: 1 });
  expect(film('doctor/letter.jpg').options.copy).toEqual({ path: 'family/film.mp4', parts: 3 });
});

test('A message that was forwarded four times can go to only one chat at a time', () => {
  const times = (fwd?: number) => copy({ forwarded: true, meta: { fwd } }).message.meta?.fwd;
  expect([times(), times(3)]).toEqual([2, 4]);
  expect([3, 4].map((fwd) => mostChats([source({}), source({ meta: { fwd } })]))).toEqual([5, 1]);
});
