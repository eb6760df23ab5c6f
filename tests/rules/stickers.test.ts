import assert from 'node:assert/strict';
import { randomUUID } from 'node:crypto';
import { test } from 'node:test';
import { as, newPerson, type Person, service, sql, system, visitor } from './harness';

const newPack = (person: Person, kind = 'mine') =>
  as(person).value<string>(sql`insert into public.sticker_packs (name, kind) values ('Cats', ${kind}) returning id`);
const fileOf = (person: Person) => `${person.id}/${randomUUID()}.bin`;

interface New {
  id?: string;
  path?: string;
  shareKey?: string;
}
const adding = (person: Person, pack: string, { id = randomUUID(), path = fileOf(person), shareKey }: New = {}) =>
  sql`insert into public.stickers (id, pack, media_path, mime, size, key_lock, share_key)
    values (${id}, ${pack}, ${path}, 'image/webp', 9, 'lock', ${shareKey}) returning id`;
const add = (person: Person, pack: string, sticker?: New) => as(person).value<string>(adding(person, pack, sticker));

const order = async (person: Person, pack: string) =>
  (await as(person).run(sql`select id from public.stickers where pack = ${pack} order by pos`)).map((one) => one.id);
const opens = async (person: Person, path: string) =>
  (await as(person).run(sql`select from storage.objects where name = ${path}`)).length === 1;
const upload = (person: Person, path: string) =>
  as(person).run(
    sql`insert into storage.objects (bucket_id, name, owner_id) values ('stickers', ${path}, ${person.id})`,
  );

test('only the owner can change packs and stickers, and only add their own files', async () => {
  const [ada, ben] = [await newPerson('Ada'), await newPerson('Ben')];
  const pack = await newPack(ada);
  const sticker = await add(ada, pack);
  await as(ben).refused(adding(ben, pack));
  await as(ada).refused(adding(ada, pack, { path: fileOf(ben) }), '23514');
  await as(ada).refused(adding(ada, pack, { path: `${ada.id}/../${fileOf(ben)}` }), '23514');
  await as(ben).refused(sql`select public.reorder_stickers(${pack}, ${[sticker]}::uuid[])`);
  await as(ben).refused(sql`select public.share_sticker_pack(${pack}, 'lock', '{}')`);
  assert.deepEqual(await as(ben).run('select * from public.stickers'), []);
  assert.deepEqual(await as(ben).run(sql`delete from public.sticker_packs where id = ${pack} returning id`), []);
  await visitor.refused('select * from public.sticker_packs');
  await visitor.refused(sql`select public.sticker_pack_preview(${pack})`);
  await as(ada).run(sql`delete from public.sticker_packs where id = ${pack}`);
  assert.deepEqual(await system(sql`select from public.stickers where pack = ${pack}`), []);
  await system(sql`insert into private.suspensions (phone) values (${ada.phone})`);
  await assert.rejects(upload(ada, fileOf(ada)), /suspended/);
});

test('the limits of 20 packs and 30 stickers per pack also hold for parallel requests', async () => {
  const ada = await newPerson('Ada');
  const saved = await newPack(ada, 'saved');
  await as(ada).refused("insert into public.sticker_packs (name, kind) values ('Saved', 'saved')", '23505');
  const full = (results: PromiseSettledResult<unknown>[], word: string) => {
    const refused = results.filter((one) => one.status === 'rejected');
    for (const { reason } of refused) assert.equal((reason as Error).message, word);
    return refused.length;
  };
  const times = <T>(count: number, act: () => Promise<T>) => Promise.allSettled(Array.from({ length: count }, act));
  assert.equal(full(await times(23, () => newPack(ada)), 'stickers_pack_cap'), 3);
  assert.equal(full(await times(32, () => add(ada, saved)), 'stickers_cap'), 2);
  const places = await as(ada).run('select pos from public.stickers order by pos');
  assert.deepEqual(
    places.map((one) => one.pos),
    Array.from({ length: 30 }, (_, index) => index + 1),
  );
});

test('stickers keep the order set by the user', async () => {
  const ada = await newPerson('Ada');
  const pack = await newPack(ada);
  const [a, b, c, d] = [await add(ada, pack), await add(ada, pack), await add(ada, pack), await add(ada, pack)];
  await as(ada).run(sql`select public.reorder_stickers(${pack}, ${[d, randomUUID(), b]}::uuid[])`);
  assert.deepEqual(await order(ada, pack), [d, b, a, c]);
  const e = await add(ada, pack);
  assert.deepEqual(await order(ada, pack), [d, b, a, c, e]);
});

test('a shared pack can be opened by anyone with its link until sharing stops', async () => {
  const [ada, ben] = [await newPerson('Ada'), await newPerson('Ben')];
  const pack = await newPack(ada);
  const [path, other, unused] = [fileOf(ada), fileOf(ada), fileOf(ada)];
  for (const file of [path, unused]) await upload(ada, file);
  const first = await add(ada, pack, { path });
  const second = await add(ada, pack, { path: other, shareKey: 'of an old link' });
  const preview = () => as(ben).value(sql`select public.sticker_pack_preview(${pack})`);
  const share = (keys: object) => as(ada).run(sql`select public.share_sticker_pack(${pack}, 'lock', ${keys})`);
  assert.deepEqual([await preview(), await opens(ben, path)], [null, false]);

  await share({ [first]: 'one', [second]: 'two' });
  await share({ [first]: 'new' });
  const shown = { animated: false, emoji: null, mime: 'image/webp' };
  assert.deepEqual(await preview(), {
    id: pack,
    name: 'Cats',
    owner: ada.id,
    owner_name: 'Ada',
    stickers: [
      { ...shown, id: first, media_path: path, share_key: 'new' },
      { ...shown, id: second, media_path: other, share_key: null },
    ],
  });
  assert.deepEqual([await opens(ben, path), await opens(ben, unused)], [true, false]);
  assert.deepEqual(await as(ben).run(sql`delete from storage.objects where name = ${path} returning id`), []);
  await assert.rejects(upload(ben, fileOf(ada)), { code: '42501' });

  await as(ada).run(sql`update public.sticker_packs set shared = false where id = ${pack}`);
  assert.deepEqual([await preview(), await opens(ben, path)], [null, false]);
  assert.deepEqual(
    await as(ada).run(
      sql`select share_lock, share_key from public.sticker_packs p join public.stickers s on s.pack = p.id`,
    ),
    [1, 2].map(() => ({ share_lock: null, share_key: null })),
  );

  await as(ada).refused(sql`update public.sticker_packs set shared = true where id = ${pack}`, '23514');
  const saved = await newPack(ada, 'saved');
  await as(ada).refused(sql`select public.share_sticker_pack(${saved}, 'lock', '{}')`, '23514');
});

test('the file of a deleted sticker is removed even if the app does not do it', async () => {
  const ada = await newPerson('Ada');
  const pack = await newPack(ada);
  const path = fileOf(ada);
  await upload(ada, path);
  await add(ada, pack, { path });
  await as(ada).run(sql`delete from public.sticker_packs where id = ${pack}`);
  const files = await service.run<{ bucket: string; paths: string[] }>('select * from public.trash_files()');
  assert.ok(files.some(({ bucket, paths }) => bucket === 'stickers' && paths.includes(path)));
});

test('deleting an account also deletes its sticker files', async () => {
  const ada = await newPerson('Ada');
  const path = fileOf(ada);
  await upload(ada, path);
  assert.deepEqual(await service.run(sql`select * from public.account_files(${ada.id})`), [
    { bucket: 'stickers', paths: [path] },
  ]);
});
