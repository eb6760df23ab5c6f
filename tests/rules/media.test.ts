import assert from 'node:assert/strict';
import { randomUUID } from 'node:crypto';
import { test } from 'node:test';
import { as, newGroup, newPerson, type Person, say, sql, system, visitor } from './harness';

const people = (...names: string[]) => Promise.all(names.map((name) => newPerson(name)));
const upload = (person: Person, bucket: string, name: string) =>
  as(person).run(
    sql`insert into storage.objects (bucket_id, name, owner_id) values (${bucket}, ${name}, ${person.id})`,
  );
/** Number of these files that the person can read, which is the check for a signed link. */
const reads = async (person: Person, ...names: string[]) =>
  (await as(person).run(sql`select name from storage.objects where name = any (${names})`)).length;
const removes = async (person: Person, name: string) =>
  (await as(person).run(sql`delete from storage.objects where name = ${name} returning name`)).length > 0;
const trashOf = (person: Person) =>
  as(person).value<{ path: string; parts: number }[]>('select public.take_media_trash()');

test('only members can read a chat’s files, and only members who can send media can upload', async () => {
  const [ada, ben, stranger] = (await people('Ada', 'Ben', 'Stranger')) as [Person, Person, Person];
  const chat = await newGroup(ada, ben);
  const file = `${chat}/${randomUUID()}.bin`;
  await upload(ben, 'chat-media', file);
  await upload(ben, 'chat-media', `${file}.p1`);
  assert.deepEqual([await reads(ada, file, `${file}.p1`), await reads(stranger, file)], [2, 0]);
  assert.deepEqual(await visitor.run('select * from storage.objects'), []);
  for (const name of [`${randomUUID()}/x.bin`, `${chat}/a/b.bin`, `${chat}/x`, 'x.bin', `${chat}x/y.bin`]) {
    await assert.rejects(upload(ben, 'chat-media', name), { code: '42501' }, name);
  }
  await assert.rejects(upload(stranger, 'chat-media', `${chat}/x.bin`), { code: '42501' });
  assert.deepEqual(
    [await removes(ada, file), await removes(stranger, file), await removes(ben, `${file}.p1`)],
    [false, false, true],
  );
  await as(ada).run(`select public.set_group_permission('${chat}', 'media', 'admins')`);
  await assert.rejects(upload(ben, 'chat-media', `${chat}/x.bin`), { code: '42501' });
  await as(ada).run(`select public.remove_group_member('${chat}', '${ben.id}')`);
  assert.equal(await reads(ben, file), 0);
});

test('a view-once file is handed out only to those whom its sender sees as having opened it', async () => {
  const [ada, ben, cleo] = (await people('Ada', 'Ben', 'Cleo')) as [Person, Person, Person];
  const chat = await newGroup(ada, ben, cleo);
  const [file, id] = [`${chat}/once.jpg`, randomUUID()];
  for (const name of [file, `${file}.p1`]) await upload(ada, 'chat-media', name);
  await as(ada).run(
    sql`insert into public.messages (id, conversation_id, kind, media_path, view_once) values (${id}, ${chat}, 'image', ${file}, true)`,
  );
  const readable = () => Promise.all([ada, ben, cleo].map((person) => reads(person, file, `${file}.p1`)));
  assert.deepEqual(await readable(), [2, 0, 0]);
  await as(ben).run(`select public.fetch_view_once('${id}')`);
  assert.deepEqual(await readable(), [2, 2, 0]);
  // Others may still be downloading it when the last one opens it.
  await as(cleo).run(`select public.open_view_once('${id}')`);
  assert.deepEqual([await trashOf(cleo), await reads(ben, file)], [[], 1]);
  await as(ben).run(`select public.open_view_once('${id}')`);
  assert.deepEqual(await trashOf(ben), [{ path: file, parts: 2 }]);
});

test('files of deleted messages stay in the trash until a permitted client has removed them', async () => {
  const [admin, ben, cleo] = (await people('Admin', 'Ben', 'Cleo')) as [Person, Person, Person];
  const chat = await newGroup(admin, ben, cleo);
  const send = async (path: string, thumb?: string) => {
    const id = randomUUID();
    await upload(ben, 'chat-media', path);
    await as(ben).run(
      sql`insert into public.messages (id, conversation_id, kind, media_path, meta) values (${id}, ${chat}, 'video', ${path}, ${{ thumb }})`,
    );
    return id;
  };
  const [big, foreign, expired] = [`${chat}/big.mp4`, `${randomUUID()}/not-here.jpg`, `${chat}/expired.mp4`];
  const film = await send(big, foreign);
  await upload(ben, 'chat-media', `${big}.p1`);
  const old = await send(expired);
  assert.deepEqual(await trashOf(admin), []);
  await as(admin).run(`select public.delete_for_everyone('${film}')`);
  await system(sql`update public.messages set expires_at = now() where id = ${old}`);
  await system('select private.remove_expired()');
  assert.deepEqual(await trashOf(admin), [{ path: big, parts: 2 }]);
  assert.deepEqual((await trashOf(ben)).map((one) => one.path).sort(), [big, expired]);
  assert.deepEqual([await trashOf(cleo), await removes(cleo, big)], [[], false]);
  assert.equal(await reads(cleo, big, `${big}.p1`, expired), 0, 'other members lose access immediately');
  await as(admin).run(sql`select public.confirm_media_trash(${[big]})`);
  assert.equal((await trashOf(admin)).length, 1, 'the entry stays until the file is deleted');
  assert.deepEqual(
    [await removes(admin, `${big}.p1`), await removes(admin, big), await removes(admin, expired)],
    [true, true, false],
  );
  await as(admin).run(sql`select public.confirm_media_trash(${[big]})`);
  assert.deepEqual(await trashOf(admin), []);
  assert.deepEqual(await trashOf(ben), [{ path: expired, parts: 1 }]);
});

test('files sent in a market chat cannot be deleted, but unused uploads can', async () => {
  const [buyer, seller] = (await people('Buyer', 'Seller')) as [Person, Person];
  const [made] = await system<{ id: string }>(
    sql`select private.open_chat('business', ${[buyer.id, seller.id]}::uuid[]) as id`,
  );
  const [sent, unused] = [`${made!.id}/sent.jpg`, `${made!.id}/unused.jpg`];
  for (const name of [sent, unused]) await upload(buyer, 'chat-media', name);
  await as(buyer).run(
    sql`insert into public.messages (id, conversation_id, kind, media_path) values (${randomUUID()}, ${made!.id}, 'image', ${sent})`,
  );
  assert.deepEqual([await removes(buyer, sent), await removes(buyer, unused)], [false, true]);
});

test('only their owner can change profile photos, and only people chosen by the owner can see them', async () => {
  const [ada, ben, stranger] = (await people('Ada', 'Ben', 'Stranger')) as [Person, Person, Person];
  const group = await newGroup(ada, ben);
  await say(ben, group);
  const [face, groupPhoto, product] = [`u/${ada.id}/a.jpg`, `g/${group}/a.jpg`, `b/${ada.id}/a.jpg`];
  for (const name of [face, groupPhoto, product]) {
    await assert.rejects(upload(stranger, 'avatars', name), { code: '42501' }, name);
    await upload(ada, 'avatars', name);
  }
  for (const name of [`u/${ada.id}/a.png`, `x/${ada.id}/a.jpg`, `u/${ada.id}/../a.jpg`]) {
    await assert.rejects(upload(ada, 'avatars', name), { code: '42501' }, name);
  }
  assert.equal(await reads(stranger, face, groupPhoto, product), 3);
  await as(ada).run(sql`update public.profiles set privacy_photo = 'chats' where id = ${ada.id}`);
  assert.deepEqual([await reads(stranger, face), await reads(ben, face), await reads(ada, face)], [0, 1, 1]);
  assert.deepEqual(
    [await removes(ben, face), await removes(stranger, groupPhoto), await removes(ben, groupPhoto)],
    [false, false, true],
  );
});

test('uploads that no message uses are limited, but not the files of sent messages', async () => {
  const [ada, ben] = (await people('Ada', 'Ben')) as [Person, Person];
  const chat = await newGroup(ada, ben);
  const film = `${chat}/film.mp4`;
  // As the storage service does after an upload.
  for (const [name, size] of [
    [film, 1_500_000_000],
    [`${film}.p1`, 1_000_000_000],
  ] as const) {
    await upload(ada, 'chat-media', `${chat}/allowed-${size}.jpg`);
    await system(sql`insert into storage.objects (bucket_id, name, owner_id, metadata)
      values ('chat-media', ${name}, ${ada.id}, ${{ size }})`);
  }
  await assert.rejects(upload(ada, 'chat-media', `${chat}/photo.jpg`), /too many unused uploads/);
  await upload(ben, 'chat-media', `${chat}/photo.jpg`);
  await as(ada).run(
    sql`insert into public.messages (id, conversation_id, kind, media_path) values (${randomUUID()}, ${chat}, 'video', ${film})`,
  );
  await upload(ada, 'chat-media', `${chat}/photo2.jpg`);
});

test('media limits are returned as numbers', async () => {
  const limits = await as(await newPerson()).value<Record<string, number>>('select public.media_limits()');
  assert.deepEqual(Object.entries(limits).sort(), [
    ['media_document_max_mb', 50],
    ['media_status_video_max_seconds', 60],
    ['media_video_max_mb', 50],
    ['media_video_max_seconds', 90],
    ['media_voice_max_minutes', 15],
  ]);
});

test('nobody can delete and replace a file that another member sent', async () => {
  const [ada, thief] = (await people('Ada', 'Thief')) as [Person, Person];
  const chat = await newGroup(ada, thief);
  const [photo, own] = [`${chat}/${randomUUID()}.jpg`, `${chat}/${randomUUID()}.jpg`];
  await upload(ada, 'chat-media', photo);
  await upload(thief, 'chat-media', own);
  for (const [path, thumb] of [
    [photo, null],
    [own, photo],
  ]) {
    const id = randomUUID();
    await as(thief).run(sql`insert into public.messages (id, conversation_id, kind, media_path, meta)
      values (${id}, ${chat}, 'image', ${path}, ${{ thumb }})`);
    await as(thief).run(sql`select public.delete_for_everyone(${id})`);
  }
  assert.deepEqual(await trashOf(thief), [{ path: own, parts: 1 }]);
  assert.deepEqual([await removes(thief, photo), await removes(thief, own)], [false, true]);
});
