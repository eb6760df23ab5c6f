import assert from 'node:assert/strict';
import { randomUUID } from 'node:crypto';
import { test } from 'node:test';
import { addSamples } from '../../backend/samples/index.ts';
import { testBackend } from './harness.ts';

test('new users find sample shops and channels, which are marked as samples and created only once', async () => {
  const backend = await testBackend();
  try {
    await addSamples(backend);
    await addSamples(backend);
    const [id, session_id] = [randomUUID(), randomUUID()];
    await backend.db.system("insert into auth.users (id, email) select $1, private.account_mail('+237671234567')", [
      id,
    ]);
    await backend.db.system('insert into auth.sessions (id, user_id) values ($1, $2)', [session_id, id]);
    const newcomer = backend.client(backend.keys.signToken({ role: 'authenticated', sub: id, session_id }));

    const { data: shops } = await newcomer.rpc('shops_list', { cat: '', q: '' });
    const { data: channels } = await newcomer.from('channels').select('id, name, description, photo_path');
    const { data: products } = await newcomer.from('products').select('photo_path');
    const { data: posts } = await newcomer.from('channel_posts').select('channel_id, media_path');
    assert.deepEqual([shops.length, channels!.length, products!.length, posts!.length], [3, 2, 9, 5]);
    for (const { name, description } of [...shops, ...channels!]) {
      assert.match(`${name} ${description}`, /exemple.*Exemple · Sample/);
    }
    const pictures = {
      avatars: [
        ...shops.map((shop: { avatar_path: string }) => shop.avatar_path),
        ...channels!.map((one) => one.photo_path),
      ],
      'channel-media': posts!.flatMap((post) => post.media_path ?? []),
    };
    pictures.avatars.push(...products!.map((product) => product.photo_path));
    for (const [bucket, paths] of Object.entries(pictures)) {
      for (const path of paths) assert.ok((await newcomer.storage.from(bucket).download(path)).data?.size, path);
    }
  } finally {
    await backend.close();
  }
});
