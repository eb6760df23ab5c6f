import type { Message } from './types';

type Files = typeof import('@/platform/files');

/** Starts the app on a device that keeps its files between starts. */
function start(disk: Files, userId = 'me') {
  let app!: typeof import('./searchIndex') & { files: Files['files']; signIn(uid: string): void };
  jest.isolateModules(() => {
    jest.doMock('@/platform/files', () => disk);
    const { holdRing }: typeof import('@/keys/ringStore') = require('@/keys/ringStore');
    const signIn = (uid: string) =>
      holdRing({ userId: uid, current: 'a', keys: [{ kid: 'a', priv: '', pub: '', created: 0 }] });
    signIn(userId);
    app = { ...require('./searchIndex'), files: disk.files, signIn };
  });
  return app;
}

let disk: Files;
beforeEach(() => {
  jest.isolateModules(() => {
    disk = jest.requireActual('@/platform/files');
  });
});

const text = (id: string, body: string, more: Partial<Message> = {}): Message => ({
  id,
  conversation_id: 'chat',
  sender_id: 'awa',
  created_at: '2025-03-01T10:00:00+00:00',
  kind: 'text',
  body,
  ...more,
});
const inAnHour = () => new Date(Date.now() + 3_600_000).toISOString();
const anHourAgo = () => new Date(Date.now() - 3_600_000).toISOString();

async function found(app: ReturnType<typeof start>, query: string, conv?: string) {
  return (await app.searchLocal(query, conv)).map(({ id }) => id).join(' ');
}

test('Search ignores case and accents, covers one chat or all, and lists the newest message first', async () => {
  const app = start(disk);
  app.indexMessages([
    text('a', 'Le marché est FERMÉ'),
    text('b', 'marche à suivre', { created_at: '2025-03-02T10:00:00+00:00', conversation_id: 'other' }),
    text('c', 'marché', { kind: 'image' }),
  ]);
  expect(await found(app, ' MARCHE ')).toBe('b a');
  expect(await found(app, 'ferme', 'chat')).toBe('a');
  expect(await found(app, 'marché', 'chat')).toBe('a');
  expect(await found(app, '  m ')).toBe('');
  expect((await app.searchLocal('fermé'))[0]).toEqual({
    id: 'a',
    conversation_id: 'chat',
    created_at: '2025-03-01T10:00:00+00:00',
    sender_id: 'awa',
    body: 'Le marché est FERMÉ',
    isPlain: true,
  });
});

test.each<[string, (app: ReturnType<typeof start>) => void, string]>([
  ['deleted for everyone', (app) => app.indexMessages([text('a', '', { kind: 'deleted' })]), 'b'],
  [
    'deleted, and then returned once more by a slow page',
    (app) => app.indexMessages([text('a', '', { kind: 'deleted' }), text('a', 'secret')]),
    'b',
  ],
  ['removed from the chat', (app) => app.removeMessages('chat', ['a', 'unknown']), 'b'],
  ['cleared', (app) => app.removeCleared('chat', '2025-03-01T11:00:00Z'), 'b'],
  ['edited', (app) => app.indexMessages([text('a', 'something else')]), 'b'],
  ['expired', (app) => app.indexMessages([text('a', 'secret', { expires_at: anHourAgo() })]), 'b'],
  [
    'kept before it expired',
    (app) => app.indexMessages([text('a', 'secret', { expires_at: anHourAgo(), kept_by: 'me' })]),
    'b a',
  ],
])('After a message was %s, search results and the stored index are up to date', async (_, act, expected) => {
  const app = start(disk);
  app.indexMessages([
    text('a', 'secret', { expires_at: inAnHour() }),
    text('b', 'secret', { created_at: '2025-03-02T10:00:00Z' }),
  ]);
  await app.flushIndex();
  act(app);
  expect(await found(app, 'secret')).toBe(expected);
  await app.flushIndex();
  const file = disk.files.join(disk.files.documentFolder, 'search', 'me', 'chat.json');
  expect((await disk.files.readText(file)).match(/secret/g)).toHaveLength(expected.split(' ').length);
});

test('Messages are found after a restart, even in more chats than fit in memory', async () => {
  const app = start(disk);
  for (let i = 0; i < 20; i++) app.indexMessages([text(`m${i}`, `word ${i}`, { conversation_id: `chat${i}` })]);
  await app.flushIndex();
  const next = start(disk);
  expect((await next.searchLocal('word')).length).toBe(20);
  expect(await found(next, 'word 3', 'chat3')).toBe('m3');
});

test('The index keeps the newest 5,000 texts of a chat', async () => {
  const app = start(disk);
  app.indexMessages(Array.from({ length: 5001 }, (_, i) => text(`m${i}`, `number ${i}.`)));
  expect(await found(app, 'number 0.')).toBe('');
  expect(await found(app, 'number 1.')).toBe('m1');
  expect(await found(app, 'number 5000.')).toBe('m5000');
});

test('An index file that is temporarily unreadable is not overwritten', async () => {
  jest.spyOn(console, 'warn').mockImplementation();
  const app = start(disk);
  app.indexMessages([text('a', 'old words')]);
  await app.flushIndex();

  const next = start(disk);
  const read = jest.spyOn(disk.files, 'readText').mockRejectedValueOnce(new Error('busy'));
  next.indexMessages([text('b', 'new words')]);
  await next.flushIndex();
  read.mockRestore();
  next.indexMessages([text('b', 'new words')]);
  expect((await next.searchLocal('words')).map(({ id }) => id).sort()).toEqual(['a', 'b']);
});

test('Each account finds only its own messages, and signing out deletes its index', async () => {
  const app = start(disk);
  app.indexMessages([text('a', 'secret')]);
  app.signIn('you');
  expect(await found(app, 'secret')).toBe('');
  app.indexMessages([text('b', 'secret')]);
  await app.forgetIndex('me');
  await app.flushIndex();
  expect(await found(app, 'secret')).toBe('b');
  const folder = disk.files.join(disk.files.documentFolder, 'search');
  expect((await disk.files.list(folder)).map(({ name }) => name)).toEqual(['you']);
});
