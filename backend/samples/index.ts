// Fills a new local installation with sample shops and channels. Hosted projects never get them.
import { randomUUID } from 'node:crypto';
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { root } from '../root.ts';
import type { Backend } from '../start.ts';
import { channels, type SampleChannel, type SampleShop, shops } from './content.ts';

/** Phone numbers that cannot exist in Cameroon. */
const phoneOf = (place: number) => `+23760000000${place}`;
const PICTURE_SIDE = 640;

/** An account that acts through the same services as the app, so that samples cannot break their rules. */
type Owner = Awaited<ReturnType<typeof newOwner>>;

async function newOwner({ db, keys, url }: Backend, phone: string, name: string) {
  const [id, session] = [randomUUID(), randomUUID()];
  await db.system('insert into auth.users (id, email) select $1, private.account_mail($2)', [id, phone]);
  await db.system('insert into auth.sessions (id, user_id) values ($1, $2)', [session, id]);
  const headers = {
    apikey: keys.publishable,
    authorization: `Bearer ${keys.signToken({ role: 'authenticated', sub: id, session_id: session })}`,
  };
  const send = async (method: string, path: string, type: string, body: BodyInit) => {
    const answer = await fetch(`${url}${path}`, { method, headers: { ...headers, 'content-type': type }, body });
    if (!answer.ok) throw new Error(`${path}: ${await answer.text()}`);
  };
  const json = (method: string, path: string, row: object) =>
    send(method, `/rest/v1/${path}`, 'application/json', JSON.stringify(row));
  await json('POST', 'profiles', { id, phone, name });
  return {
    id,
    phone,
    add: (table: string, row: object) => json('POST', table, row),
    change: (table: string, row: string, changes: object) => json('PATCH', `${table}?id=eq.${row}`, changes),
    /** Returns the path of the picture in its bucket. */
    async upload(bucket: string, folder: string, picture: string) {
      const path = `${folder}/${picture}.jpg`;
      const file = readFileSync(join(root, 'backend', 'samples', 'pictures', `${picture}.jpg`));
      await send('POST', `/storage/v1/object/${bucket}/${path}`, 'image/jpeg', file);
      return path;
    },
  };
}

async function openShop(owner: Owner, { name, about, face, category, city, quarter, greeting, products }: SampleShop) {
  const auto = greeting && { greet: { on: true, text: greeting } };
  await owner.change('profiles', owner.id, {
    avatar_path: await owner.upload('avatars', `u/${owner.id}`, face),
    business: { on: true, listed: true, name, description: about, category, city, quarter, ...(auto && { auto }) },
  });
  await owner.add('wallet_profiles', { user_id: owner.id, momo_phone: owner.phone, momo_network: 'mtn' });
  for (const { name, price, about, picture, section } of products) {
    const photo = await owner.upload('avatars', `b/${owner.id}`, picture);
    const product = { id: randomUUID(), name, price, description: about, section, photo_path: photo, photos: [photo] };
    await owner.add('products', product);
  }
}

async function openChannel(owner: Owner, { name, about, face, posts }: SampleChannel) {
  const id = randomUUID();
  await owner.add('channels', { id, name, description: about });
  await owner.change('channels', id, { photo_path: await owner.upload('avatars', `c/${id}`, face) });
  for (const { text, picture } of posts) {
    const photo = picture && {
      media_path: await owner.upload('channel-media', id, picture),
      width: PICTURE_SIDE,
      height: PICTURE_SIDE,
    };
    await owner.add('channel_posts', { channel_id: id, kind: photo ? 'image' : 'text', body: text, ...photo });
  }
}

/** Does nothing if samples were added before, even if somebody has deleted them. */
export async function addSamples(backend: Backend): Promise<void> {
  const [mark] = await backend.db.system("select value from private.settings where name = 'samples'");
  if (mark) return;
  await backend.db.system("insert into private.settings (name, value) values ('samples', 'made')");
  for (const [place, shop] of shops.entries()) {
    await openShop(await newOwner(backend, phoneOf(place), shop.name), shop);
  }
  for (const [place, channel] of channels.entries()) {
    await openChannel(await newOwner(backend, phoneOf(shops.length + place), channel.name), channel);
  }
}
