/*
 * Runs one backend from the test harness and exercises its storage API end to end: uploads,
 * downloads, permissions, signed links, limits and behaviour on disk. The tests share that backend
 * and its data folder, and the restart test replaces the backend halfway, so clients are made
 * through a helper that looks it up at call time. Most tests sign up fresh users, whose folders
 * keep them from seeing each other's files. Several compare the number of stored files before and
 * after a step, which holds only while the tests run one after another.
 */
import assert from 'node:assert/strict';
import { randomBytes } from 'node:crypto';
import fs, { mkdirSync, mkdtempSync, readdirSync, realpathSync, rmSync, writeFileSync } from 'node:fs';
import { open } from 'node:fs/promises';
import { request } from 'node:http';
import { syncBuiltinESMExports } from 'node:module';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { after, before, test } from 'node:test';
import { setTimeout as wait } from 'node:timers/promises';
import { type TestBackend, testBackend } from './harness.ts';

/** Users can write to the folder named after their ID, and read that folder and "shared". */
const SQL = `
  create table public.notes (words text);
  grant insert on public.notes to authenticated;
  insert into storage.buckets (id, name, public, file_size_limit, allowed_mime_types) values
    ('media', 'media', false, null, null), ('photos', 'photos', true, 1000, '{image/*}');
  create policy "own folder" on storage.objects to authenticated
    using ((storage.foldername(name))[1] = auth.uid()::text)
    with check ((storage.foldername(name))[1] = auth.uid()::text);
  create policy "shared folder" on storage.objects for select to authenticated
    using ((storage.foldername(name))[1] = 'shared');`;

/**
 * Created when the module loads, under a unique name, so runs side by side don't share data.
 */
const folder = mkdtempSync(join(tmpdir(), 'storage-test-'));
/**
 * The restart test passes these same options again, which is how the second backend finds the
 * first one's data.
 */
const options = { data: join(folder, 'data'), migrations: join(folder, 'migrations'), functions: 'none' };
/** Only the embedded database uses this folder's disk. */
const onServer = process.env.DATABASE === 'postgres';
/**
 * Set before the tests and again by the restart test, so read it when needed rather than keeping a
 * copy.
 */
let backend: TestBackend;

/**
 * Reads the backend on each call, so it must not be called before the setup hook has finished.
 * Without a key the client acts as a visitor until it signs up.
 */
const client = (key?: string) => backend.client(key);

/**
 * Makes every email differ: the first person is p1, the second p2, and so on. A repeated address
 * would not give a new user.
 */
let count = 0;
/**
 * Signs up a new user. The session stays in the returned client, so its storage calls run as that
 * user, while the access token is returned separately for tests that build requests by hand.
 */
async function person() {
  const own = client();
  const { data } = await own.auth.signUp({ email: `p${++count}@example.test`, password: 'a long password' });
  const media = own.storage.from('media');
  return { own, media, id: data.user!.id, token: data.session!.access_token };
}

/**
 * Counts files at any depth below the storage folder and leaves out directories. Callers compare
 * two counts instead of expecting a fixed number, as files of earlier tests are still there.
 */
const onDisk = () => {
  const files = readdirSync(join(options.data, 'files'), { recursive: true, withFileTypes: true });
  return files.filter((entry) => entry.isFile()).length;
};
/**
 * Gives undefined when there is no error, so comparing with undefined asserts success. The code is
 * a string such as '409', and it comes from the error's body, which can differ from the HTTP
 * status.
 */
const statusOf = (error: unknown) => (error as { statusCode?: string } | null)?.statusCode;

// The migration has to be written before the backend starts, because the buckets and policies that
// the tests rely on come from it.
before(async () => {
  mkdirSync(options.migrations);
  writeFileSync(join(options.migrations, '1_buckets.sql'), SQL);
  backend = await testBackend(options);
});
// The backend is closed first, so that nothing still uses the folder while it is deleted.
after(async () => {
  await backend.close();
  rmSync(folder, { recursive: true, force: true });
});

// Both ways of sending go through the same checks: a buffer travels as the raw body, a Blob as a
// form. The size makes the last valid offset 3000000, which the range cases below build on.
test('uploads by buffer or form are downloaded unchanged, completely or by range', async () => {
  const { media, id } = await person();
  const bytes = randomBytes(3_000_001);
  const bodies = { buffer: bytes, form: new Blob([bytes], { type: 'video/mp4' }) };
  for (const [kind, body] of Object.entries(bodies)) {
    // The space and brackets check that a name needing escapes in a URL still finds its file.
    const path = `${id}/${kind} (1).mp4`;
    const { error } = await media.upload(path, body, {
      contentType: 'video/mp4',
      cacheControl: '60',
      metadata: { of: 'Ama' },
    });
    assert.equal(error, null, kind);
    const { data: info } = await media.info(path);
    assert.deepEqual([info?.size, info?.contentType, info?.metadata], [bytes.length, 'video/mp4', { of: 'Ama' }], kind);
    assert.ok(bytes.equals(Buffer.from(await (await media.download(path)).data!.arrayBuffer())), kind);

    const { data } = await media.createSignedUrl(path, 60);
    const part = async (range: string, headers = {}) => {
      const answer = await fetch(data!.signedUrl, { headers: { range, ...headers } });
      return { status: answer.status, bytes: Buffer.from(await answer.arrayBuffer()), headers: answer.headers };
    };
    const whole = await fetch(data!.signedUrl);
    assert.ok(bytes.equals(Buffer.from(await whole.arrayBuffer())), kind);
    assert.equal(whole.headers.get('cache-control'), 'max-age=60');
    // Each case holds the range asked for, the bytes expected and the content-range told. A suffix
    // of 5 starts at 3000001 - 5 = 2999996, and an end past the file is cut to the last byte, so
    // 2999999-9999999 yields two bytes.
    const cases: [string, Buffer, string][] = [
      ['bytes=0-9', bytes.subarray(0, 10), 'bytes 0-9/3000001'],
      ['bytes=3000000-', bytes.subarray(-1), 'bytes 3000000-3000000/3000001'],
      ['bytes=-5', bytes.subarray(-5), 'bytes 2999996-3000000/3000001'],
      ['bytes=2999999-9999999', bytes.subarray(-2), 'bytes 2999999-3000000/3000001'],
    ];
    for (const [range, expected, told] of cases) {
      const answer = await part(range);
      assert.deepEqual([answer.status, answer.headers.get('content-range')], [206, told]);
      assert.ok(expected.equals(answer.bytes), range);
    }
    // Offset 3000001 is one past the last byte, so there is nothing to send.
    assert.equal((await part('bytes=3000001-')).status, 416);
    // An if-range that doesn't match the current etag voids the range, and the whole file comes
    // back with 200 instead of 206.
    assert.equal((await part('bytes=0-9', { 'if-range': '"older"' })).status, 200);
    assert.equal((await part('', { 'if-none-match': whole.headers.get('etag')! })).status, 304);
  }
  // A file of zero bytes is a valid upload and must not be taken for a missing one.
  const empty = await media.upload(`${id}/empty`, new Uint8Array());
  assert.equal(empty.error, null);
  assert.equal((await media.download(`${id}/empty`)).data?.size, 0);
});

test('a file is overwritten only on request, and other users can neither read, write nor delete it', async () => {
  const [ama, ben] = [await person(), await person()];
  const path = `${ama.id}/a.txt`;
  const read = async (from = ama.media) => (await from.download(path)).data?.text();
  assert.equal((await ama.media.upload(path, 'one')).error, null);

  // Sent by hand to see the raw answer: the HTTP status is 400, while the JSON body carries '409'.
  // The large body also checks that the refusal still reaches a caller who is sending megabytes.
  const again = await fetch(`${backend.url}/storage/v1/object/media/${path}`, {
    method: 'POST',
    headers: { authorization: `Bearer ${ama.token}`, 'x-upsert': 'false' },
    body: randomBytes(5_000_000),
  });
  const { statusCode, error, message } = (await again.json()) as Record<string, string>;
  assert.deepEqual(
    [again.status, statusCode, error, message],
    [400, '409', 'Duplicate', 'The resource already exists'],
  );
  assert.equal(await read(), 'one');

  // Both an upsert and an update swap the contents, so the count stays the same only if the old
  // contents are deleted each time.
  const files = onDisk();
  assert.equal((await ama.media.upload(path, 'two', { upsert: true })).error, null);
  assert.equal((await ama.media.update(path, 'three')).error, null);
  assert.equal(await read(), 'three');
  assert.equal(onDisk(), files, 'replaced contents are cleared');

  const visitor = client().storage.from('media');
  // Another user and a visitor get the same answers. Writing is refused with 403, but reading,
  // moving or copying says 404, so the answer doesn't reveal that the file exists. Removing and
  // listing give an empty result rather than an error.
  for (const media of [ben.media, visitor]) {
    assert.equal(statusOf((await media.upload(`${ama.id}/b.txt`, 'x')).error), '403');
    assert.equal(statusOf((await media.upload(path, 'x', { upsert: true })).error), '403');
    assert.equal(statusOf((await media.createSignedUploadUrl(`${ama.id}/b.txt`)).error), '403');
    assert.equal(statusOf((await media.createSignedUrl(path, 60)).error), '404');
    assert.equal(statusOf((await media.move(path, `${ben.id}/a.txt`)).error), '404');
    assert.equal(statusOf((await media.copy(path, `${ben.id}/a.txt`)).error), '404');
    assert.equal((await media.exists(path)).data, false);
    assert.equal(await read(media), undefined);
    assert.deepEqual((await media.remove([path])).data, []);
    assert.deepEqual((await media.list(ama.id)).data, []);
  }
  assert.equal(await read(), 'three');
});

test('files can be copied, moved, listed, signed in batches and deleted', async () => {
  const [{ media, id }, ben] = [await person(), await person()];
  // The policies let no user write to "shared", so the secret key puts the file there.
  const admin = client(backend.keys.secret).storage.from('media');
  await admin.upload('shared/s.txt', 'shared');
  // Copying needs the right to read the source and to write the destination: a user may read
  // "shared" and write to their own folder, but the copy into Ben's folder gets 403.
  assert.equal((await media.copy('shared/s.txt', `${id}/album/copy.txt`)).error, null);
  assert.equal(statusOf((await media.copy('shared/s.txt', `${id}/album/copy.txt`)).error), '409');
  assert.equal(statusOf((await media.copy('shared/s.txt', `${ben.id}/copy.txt`)).error), '403');
  assert.equal((await media.move(`${id}/album/copy.txt`, `${id}/moved.txt`)).error, null);
  assert.equal(statusOf((await media.move(`${id}/moved.txt`, `${ben.id}/moved.txt`)).error), '403');
  for (const name of ['b 2.txt', 'b 10.txt', 'sub/one.txt', 'sub/two.txt']) await media.upload(`${id}/${name}`, name);

  const names = async (prefix: string, more = {}) => (await media.list(prefix, more)).data?.map(({ name }) => name);
  // Folders come first, then names compared as text, so 'b 10.txt' precedes 'b 2.txt' because '1'
  // sorts before '2'.
  assert.deepEqual(await names(id), ['sub', 'b 10.txt', 'b 2.txt', 'moved.txt']);
  // The search ignores case: 'B ' finds both names that start with 'b '.
  assert.deepEqual(await names(id, { search: 'B ', sortBy: { column: 'name', order: 'desc' } }), [
    'b 2.txt',
    'b 10.txt',
  ]);
  assert.deepEqual(await names(`${id}/sub/`, { limit: 1, offset: 1 }), ['two.txt']);

  // The middle path was never uploaded. One missing file must not fail the batch: its entry
  // carries an error, and the results keep the order of the request.
  const paths = [`${id}/moved.txt`, `${id}/gone.txt`, `${id}/b 2.txt`];
  const { data: links } = await media.createSignedUrls(paths, 60);
  assert.deepEqual(
    links?.map(({ path, error }) => [path, error === null]),
    paths.map((path, i) => [path, i !== 1]),
  );
  // The moved file began as a copy of the shared one, so it still holds that text.
  assert.equal(await (await fetch(links![0]!.signedUrl!)).text(), 'shared');
  assert.equal(await (await fetch(links![2]!.signedUrl!)).text(), 'b 2.txt');

  // Three paths are asked for but two exist, so two are reported and two files leave the disk. A
  // link signed earlier then stops working, although it has not expired.
  const before = onDisk();
  assert.equal((await media.remove(paths)).data?.length, 2);
  assert.equal(onDisk(), before - 2);
  assert.equal((await fetch(links![0]!.signedUrl!)).status, 400);
  assert.equal((await admin.download('shared/s.txt')).error, null, 'copying keeps the source file');
});

test('a signed link works only for its file, until it expires, and either to read or to write', async () => {
  const { media, id, token } = await person();
  await media.upload(`${id}/a.txt`, 'a');
  await media.upload(`${id}/b.txt`, 'b');
  // The link lasts one second, so the good download must come right away; the wait at the end of
  // the test outlasts it.
  const { data } = await media.createSignedUrl(`${id}/a.txt`, 1, { download: 'my file.txt' });
  const good = await fetch(data!.signedUrl);
  assert.equal(good.headers.get('content-disposition'), "attachment; filename*=UTF-8''my%20file.txt");
  const url = (address: string, path = `${id}/a.txt`) => `${backend.url}/storage/v1/object/${address}/media/${path}`;
  const linkToken = new URL(data!.signedUrl).searchParams.get('token');
  // In order: the link's token on another file, no token, the user's access token in place of a
  // link token, and the public and the authenticated routes without credentials.
  const refused = [
    data!.signedUrl.replace('a.txt', 'b.txt'),
    url('sign'),
    `${url('sign')}?token=${token}`,
    url('public'),
    url('authenticated'),
  ];
  for (const address of refused) assert.equal((await fetch(address)).status, 400, address);
  const asKey = await fetch(url('authenticated'), { headers: { authorization: `Bearer ${linkToken}` } });
  assert.equal(asKey.status, 400, 'a signed link is not an access token');
  const write = await fetch(`${url('upload/sign')}?token=${linkToken}`, { method: 'PUT', body: 'x' });
  assert.equal(write.status, 400, 'a signed link for reading does not allow writing');

  // The upload link lets a visitor write without a session, but only to the signed path. A second
  // use finds the file in place and gets 409, since the link was made without permission to
  // overwrite.
  const { data: up } = await media.createSignedUploadUrl(`${id}/up.txt`);
  const visitor = client().storage.from('media');
  assert.equal((await visitor.uploadToSignedUrl(`${id}/up.txt`, up!.token, 'by link')).error, null);
  assert.equal(statusOf((await visitor.uploadToSignedUrl(`${id}/up.txt`, up!.token, 'again')).error), '409');
  assert.equal(statusOf((await visitor.uploadToSignedUrl(`${id}/other.txt`, up!.token, 'x')).error), '400');
  await wait(1500);
  assert.equal((await fetch(data!.signedUrl)).status, 400, 'the link has expired');
});

test('an uploaded web page can’t run scripts in the session of a user who opens it', async () => {
  const { media, id } = await person();
  for (const [contentType, isShut] of [
    ['text/html', true],
    // Browsers render these types as pages, too.
    ['text/xsl', true],
    ['image/svg+xml', true],
    ['application/pdf', false],
    ['video/mp4', false],
  ] as const) {
    // Turns the type into a plain file name, for example 'image/svg+xml' into 'image-svg-xml'. The
    // contents are the same markup for every type, so only the declared type can decide the
    // outcome.
    const path = `${id}/${contentType.replace(/\W/g, '-')}`;
    assert.equal((await media.upload(path, Buffer.from('<html/>'), { contentType })).error, null);
    const { headers } = await fetch((await media.createSignedUrl(path, 60)).data!.signedUrl);
    // A missing header counts as not shut. For the shut types, "sandbox" must be the first
    // directive.
    assert.equal(/^sandbox;/.test(headers.get('content-security-policy') ?? ''), isShut, contentType);
  }
});

test('buckets enforce their limits for file size and type', async () => {
  const { own, id } = await person();
  const photos = own.storage.from('photos');
  // Returns undefined on success. The name is made of the size and the form flag, as in
  // '1000false', so no two accepted uploads here collide.
  const put = async (size: number, contentType: string, asForm = false) => {
    const body = asForm ? new Blob([randomBytes(size)], { type: contentType }) : randomBytes(size);
    return statusOf((await photos.upload(`${id}/${size}${asForm}`, body, { contentType })).error);
  };
  const files = onDisk();
  assert.equal(await put(10, 'text/html'), '415');
  assert.equal(await put(10, 'text/html', true), '415');
  // The limit of the bucket is 1000 bytes, so 1001 is the smallest size refused and 1000 further
  // down is the largest accepted. The much larger bodies check the same refusal when far more data
  // is on its way.
  assert.equal(await put(1001, 'image/png'), '413');
  assert.equal(await put(1001, 'image/png', true), '413');
  assert.equal(await put(5_000_000, 'image/png'), '413');
  assert.equal(await put(5_000_000, 'image/png', true), '413');
  // None of the refused uploads may leave a partial file behind.
  assert.equal(onDisk(), files);
  assert.equal(await put(1000, 'image/png'), undefined);
  // The bucket is public, so a plain request without credentials can read the file.
  assert.equal((await fetch(photos.getPublicUrl(`${id}/1000false`).data.publicUrl)).status, 200);
  assert.equal(statusOf((await own.storage.from('none').upload('a', 'b')).error), '404');
});

test('malformed requests and path traversal are refused', async () => {
  const { token, id } = await person();
  // Strings are sent as they are, which allows bodies that are not valid for their content type;
  // anything else becomes JSON.
  const send = async (path: string, body: unknown, type = 'application/json') => {
    const headers = { authorization: `Bearer ${token}`, 'content-type': type };
    const text = typeof body === 'string' ? body : JSON.stringify(body);
    const answer = await fetch(`${backend.url}/storage/v1/object/${path}`, { method: 'POST', headers, body: text });
    return answer.status;
  };
  // The slashes and dots of the first path are encoded because fetch would resolve a plain '../'
  // itself and the server would not see it. The last case is valid JSON, but not an object.
  const cases: [string, unknown, string?][] = [
    [`media/${id}/%2e%2e%2f%2e%2e%2fkeys.json`, 'x', 'text/plain'],
    [`media/${id}/a%00b`, 'x', 'text/plain'],
    [`media/${id}/a%0ab`, 'x', 'text/plain'],
    [`media/${id}/form`, 'no form at all', 'multipart/form-data'],
    [`media/${id}/form`, '--x\r\n\r\n', 'multipart/form-data; boundary=x'],
    ['copy', { bucketId: 'media', sourceKey: `${id}/a`, destinationKey: `${id}/../../b` }],
    ['move', { bucketId: 'media', sourceKey: 5 }],
    ['sign/media', { expiresIn: 60, paths: 'a' }],
    [`sign/media/${id}/a`, { expiresIn: -1 }],
    ['list/media', { prefix: `'; drop table storage.objects; --`, limit: 'x' }],
    ['list/media', { prefix: 'a\u0000b' }],
    ['list/media', 'null'],
  ];
  for (const [path, body, type] of cases) assert.equal(await send(path, body, type), 400, path);
  // The same prefix with no bad limit is accepted, so the quote is treated as ordinary text in a
  // search that matches nothing special.
  assert.equal(await send('list/media', { prefix: `'; drop table storage.objects; --` }), 200);
});

// Announces 2,000,000 bytes but sends half, so the server is still waiting for the rest when the
// connection is cut.
test('an interrupted upload leaves no file', async () => {
  const { media, id, token } = await person();
  await media.upload(`${id}/first.txt`, 'x');
  const files = onDisk();
  const sending = request(`${backend.url}/storage/v1/object/media/${id}/broken`, {
    method: 'POST',
    headers: { authorization: `Bearer ${token}`, 'content-length': 2_000_000 },
  });
  // Destroying the request emits an error, which would end the process if nothing listened for it.
  sending.on('error', () => {});
  sending.write(randomBytes(1_000_000));
  // Polls for up to about two seconds until the partial file appears. Without this wait the
  // connection might be cut before anything was written, and the test would prove nothing.
  for (let i = 0; i < 100 && onDisk() === files; i++) await wait(20);
  assert.equal(onDisk(), files + 1, 'the upload had started');
  sending.destroy();
  // The server notices the cut connection on its own time, so the cleanup is polled for as well.
  for (let i = 0; i < 100 && onDisk() > files; i++) await wait(20);
  assert.equal(onDisk(), files);
  assert.equal((await media.exists(`${id}/broken`)).data, false);
});

// With a PostgreSQL server the harness deletes the database together with the backend.
test('stored files survive a restart', { skip: onServer }, async () => {
  const { media, id } = await person();
  await media.upload(`${id}/kept.txt`, 'kept');
  const files = onDisk();
  await backend.close();
  // Placed while no backend runs and after the count was taken. The equal count below therefore
  // shows that starting up removes contents that no stored object refers to, and keeps the rest.
  writeFileSync(join(options.data, 'files', 'left by a killed process'), 'x');
  backend = await testBackend(options);
  assert.equal(onDisk(), files);
  const { data } = await client(backend.keys.secret).storage.from('media').download(`${id}/kept.txt`);
  assert.equal(await data?.text(), 'kept');
});

test('on a full disk every service says so, and what was stored can still be read', { skip: onServer }, async () => {
  const { own, media, id } = await person();
  await media.upload(`${id}/before.txt`, 'before');
  const { statfsSync } = fs;
  // Reports zero available blocks in place of filling a real disk. The change reaches code in this
  // process that imported the function by name only because the exports are synced afterwards;
  // calling it with false puts the original back.
  const fill = (isFull: boolean) => {
    const full = (path: string) => ({ ...statfsSync(path), bavail: 0 });
    Object.assign(fs, { statfsSync: isFull ? full : statfsSync });
    syncBuiltinESMExports();
  };
  fill(true);
  try {
    for (const answer of [
      await media.upload(`${id}/photo.txt`, 'photo'),
      await own.from('notes').insert({ words: 'Hello' }),
      await own.auth.signUp({ email: 'late@example.test', password: 'a long password' }),
    ]) {
      // The database client puts the status on the answer, while the storage and sign-up clients
      // put it on the error, so both places are looked at.
      const { status, message } = answer.error as { status?: number; message: string };
      assert.match(`${'status' in answer ? answer.status : status} ${message}`, /^503 The server's disk is full/);
    }
    assert.equal(await (await media.download(`${id}/before.txt`)).data?.text(), 'before');
  } finally {
    // Runs even if an assertion fails; otherwise every later test would find the disk full.
    fill(false);
  }
  // The name is free, as the refused upload left no object that would make this a duplicate.
  assert.equal((await media.upload(`${id}/photo.txt`, 'photo')).error, null);
});

/** Notes for each file that is written from now on whether it has been synced since. */
async function watchDisk() {
  // Keyed by path, so many writes to one file make one entry. A write after a sync sets it back to
  // false: only the latest event counts.
  const isSynced = new Map<string, boolean>();
  // Resolves a file descriptor to its path through /proc, which is why the test is limited to
  // Linux.
  const note = (file: number, synced: boolean) => isSynced.set(realpathSync(`/proc/self/fd/${file}`), synced);
  const { writeSync, fsyncSync } = fs;
  // The database uses these functions, and the storage the methods of file handles.
  Object.assign(fs, {
    // Marked as unsynced before writing, whereas a sync is noted only once it has succeeded, so a
    // failed sync never counts as done.
    writeSync(file: number, ...rest: [Uint8Array]) {
      note(file, false);
      return writeSync(file, ...rest);
    },
    fsyncSync(file: number) {
      fsyncSync(file);
      note(file, true);
    },
  });
  syncBuiltinESMExports();
  // Opened only to reach the prototype that file handles share, as their class is not exported.
  // Changing the prototype affects every handle in the process, and nothing here restores it.
  const any = await open(folder);
  const handles = Object.getPrototypeOf(any);
  await any.close();
  const { appendFile, sync } = handles;
  Object.assign(handles, {
    appendFile(this: { fd: number }, ...all: unknown[]) {
      note(this.fd, false);
      return appendFile.apply(this, all);
    },
    async sync(this: { fd: number }) {
      await sync.call(this);
      note(this.fd, true);
    },
  });
  return isSynced;
}

// power.test.ts cuts the power, but few machines can do that.
const cannotWatch = process.platform !== 'linux' || onServer;
test('an upload is acknowledged only once a power cut can no longer undo it', { skip: cannotWatch }, async () => {
  const { media, id } = await person();
  // Watching starts after the sign-up, so the writes noted are those from the upload onwards.
  const isSynced = await watchDisk();
  assert.equal((await media.upload(`${id}/safe.txt`, 'safe')).error, null);
  // Keeps the database's write-ahead log and the stored contents and drops other files. Exactly
  // two paths must remain, both synced by the time the upload was answered; an unsynced or
  // additional one fails the comparison.
  const written = [...isSynced].filter(([path]) => /\/pg_wal\/|\/files\//.test(path));
  assert.deepEqual(
    written.map(([, synced]) => synced),
    [true, true],
  );
});
