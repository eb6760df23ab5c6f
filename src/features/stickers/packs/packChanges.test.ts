import en from '@/i18n/en';
import type { Message } from '@/messaging/types';
import { person as anyPerson, holdAnswers, type Person } from '../../../../tests/support/testPeople';
import { network, until } from '../../../../tests/support/testPhone';
import type { StickerFile } from '../making/stickerFile';

// Each simulated phone loads the app again, which expo-router does not support.
jest.mock('expo-router', () => ({ router: {} }));

const more = () => ({
  prefs: require('@/foundation/stores/prefs') as typeof import('@/foundation/stores/prefs'),
  files: (require('@/platform/files') as typeof import('@/platform/files')).files,
  ring: require('@/keys/ringStore') as typeof import('@/keys/ringStore'),
  store: require('./packStore') as typeof import('./packStore'),
  alerts: require('@/foundation/alerts') as typeof import('@/foundation/alerts'),
  saving: require('./saving') as typeof import('./saving'),
  packs: require('./packChanges') as typeof import('./packChanges'),
  sharing: require('./sharing') as typeof import('./sharing'),
  links: require('./packLinks') as typeof import('./packLinks'),
  pictures: require('./stickerFiles') as typeof import('./stickerFiles'),
  types: require('./types') as typeof import('./types'),
});
type Maker = Person<ReturnType<typeof more>>;
const person = (name: string): Promise<Maker> => anyPerson(name, { more });

const picture = (text: string): StickerFile => ({
  bytes: new TextEncoder().encode(`RIFF....WEBP ${text}`),
  mime: 'image/webp',
  animated: false,
});
const seen = async ({ files }: Maker, uri: string) => (await files.readText(uri)).slice(13);
const shown = ({ store }: Maker) =>
  store.currentPacks().map(({ name, stickers }) => [name, stickers.map(({ emoji }) => emoji).join('')]);

/** Paths of all uploaded files. The tests must collect them, because nobody may list the bucket. */
const written = new Set<string>();
beforeAll(() => {
  const { fetch } = globalThis;
  globalThis.fetch = (input, init) => {
    const copy = /"destinationKey":"([^"]+)"/.exec(String(init?.body))?.[1];
    if (copy) written.add(copy);
    return fetch(input, init);
  };
  const { open } = XMLHttpRequest.prototype;
  XMLHttpRequest.prototype.open = function (this: XMLHttpRequest, method: string, url: string) {
    written.add(url.split('/object/stickers/')[1] ?? '');
    open.call(this, method, url, true);
  };
});

/** Number of files that a user has in storage. */
async function stored({ backend, id }: Maker) {
  const paths = [...written].filter((path) => path.startsWith(id));
  const { data } = await backend.supabase.storage.from('stickers').createSignedUrls(paths, 60);
  return data!.filter(({ error }) => !error).length;
}

const refusal = Response.json({ message: 'not now' }, { status: 400 });
afterEach(() => network.disturb());

test('A sticker is stored encrypted, and can be loaded again after a restart or when the local copy is gone', async () => {
  const awa = await person('Awa');
  const pack = await awa.packs.createPack(`  ${'x'.repeat(59)}😂 `);
  expect(pack.name).toBe('x'.repeat(59));
  const sticker = await awa.packs.addSticker(pack.id, picture('a cat'), '🐱');
  const { data } = await awa.backend.supabase.storage.from('stickers').download(sticker.media_path);
  const raw = await new Response(data).text();
  expect([raw.slice(0, 4), raw.includes('cat'), await stored(awa)]).toEqual(['KEF1', false, 1]);

  awa.prefs.flushPrefs();
  const again = await awa.restart();
  await again.keys.loadKeys(awa.id);
  expect(shown(again)).toEqual([[pack.name, '🐱']]);
  await again.pictures.forgetLocal(sticker);
  const [one, two] = await Promise.all([again.pictures.stickerUri(sticker), again.pictures.stickerUri(sticker)]);
  expect([one === two, await seen(again, one)]).toEqual([true, 'a cat']);
  await again.packs.deletePack(pack.id);
  expect(shown(again)).toEqual([]);
  await until(async () => (await stored(again)) === 0);
});

test('Loading the list never reverts newer changes, and never shows the packs of another account', async () => {
  const awa = await person('Awa');
  const old = await awa.packs.createPack('Old');
  const release = holdAnswers((address, method) => method !== 'POST' && /sticker_packs\?select/.test(address));
  const loading = awa.store.refreshPacks();
  await new Promise((resolve) => setTimeout(resolve, 300));
  await awa.packs.deletePack(old.id);
  await awa.packs.ensureSavedPack();
  release();
  await loading;
  expect(shown(awa)).toEqual([['Saved', '']]);

  const releaseAgain = holdAnswers((address, method) => method !== 'POST' && /sticker_packs\?select/.test(address));
  const late = awa.store.refreshPacks();
  await new Promise((resolve) => setTimeout(resolve, 300));
  const ring = awa.ring.myRing()!;
  awa.ring.holdRing({ ...ring, userId: 'somebody else' });
  releaseAgain();
  await late;
  expect(shown(awa)).toEqual([]);
  awa.ring.holdRing(ring);
  expect(shown(awa)).toEqual([['Saved', '']]);
});

test('Signing out deletes the sticker files on the device, even one that is still being loaded or added', async () => {
  const awa = await person('Awa');
  const { id } = await awa.packs.createPack('Cats');
  const [here, late] = [await awa.packs.addSticker(id, picture('1')), await awa.packs.addSticker(id, picture('2'))];
  await awa.pictures.forgetLocal(late);
  expect(await awa.pictures.localStickerUri(here)).not.toBeNull();
  let release = () => {};
  const isAdded = new Promise<void>((resolve) => {
    release = holdAnswers((address) => {
      const isRow = /v1\/stickers/.test(address);
      if (isRow) resolve();
      return isRow || /object\/sign\/stickers/.test(address);
    });
  });
  const onItsWay = awa.pictures.stickerUri(late);
  const ended = expect(onItsWay).rejects.toThrow('signed out');
  const adding = awa.packs.addSticker(id, picture('3'));
  await isAdded;
  await awa.signOut.signOut();
  release();
  await ended;
  const all = [here, late, await adding];
  expect(await Promise.all(all.map(awa.pictures.localStickerUri))).toEqual([null, null, null]);
});

test('A refused sticker leaves nothing behind, and a refused order is reverted', async () => {
  const awa = await person('Awa');
  const { id } = await awa.packs.createPack('Cats');
  const ids: string[] = [];
  for (const emoji of ['1', '2', '3']) ids.push((await awa.packs.addSticker(id, picture(emoji), emoji)).id);
  network.disturb((address) => (/v1\/(stickers|rpc\/reorder)/.test(address) ? refusal : undefined));
  await expect(awa.packs.addSticker(id, picture('4'), '4')).rejects.toThrow('not now');
  const order = awa.packs.reorderPack(id, [ids[2]!, ids[0]!]);
  expect(shown(awa)).toEqual([['Cats', '312']]);
  await expect(order).rejects.toThrow('not now');
  expect(shown(awa)).toEqual([['Cats', '123']]);
  network.disturb();
  await awa.packs.reorderPack(id, [ids[1]!, ids[0]!, ids[2]!]);
  await awa.store.refreshPacks();
  expect(shown(awa)).toEqual([['Cats', '213']]);

  // Only the response is lost. The sticker must not stay without its file.
  network.disturb((address) => (/v1\/stickers\?select/.test(address) ? 'unanswered' : undefined));
  await expect(awa.packs.addSticker(id, picture('5'), '5')).rejects.toThrow();
  network.disturb();
  await awa.store.refreshPacks();
  expect(await stored(awa)).toBe(shown(awa)[0]![1]!.length);
});

test('A pack is created once although the response was lost, and renaming it fails once it was deleted elsewhere', async () => {
  const awa = await person('Awa');
  network.disturb((address) => (/sticker_packs\?(?!.*stickers)/.test(address) ? 'unanswered' : undefined));
  await expect(awa.packs.createPack('Cats')).rejects.toThrow();
  network.disturb();
  const { id } = await awa.packs.createPack('Cats');
  await awa.store.refreshPacks();
  expect(shown(awa)).toEqual([['Cats', '']]);

  await awa.backend.supabase.from('sticker_packs').delete().eq('id', id).throwOnError();
  await expect(awa.packs.renamePack(id, 'Dogs')).rejects.toThrow('pack gone');
  expect(shown(awa)).toEqual([]);
});

test('A sticker from a chat is saved, also after another device has deleted the pack for such stickers', async () => {
  const awa = await person('Awa');
  const alert = jest.spyOn(awa.alerts, 'showAlert').mockImplementation();
  const file = picture('1');
  const localUri = await awa.pictures.writeTemp(file.bytes, 'webp');
  const message = { media_path: 'x', localUri, meta: {} } as Message;
  for (let round = 1; round <= 2; round += 1) {
    await awa.saving.addToMyStickers(message, en);
    expect(alert.mock.calls).toEqual(Array(round).fill(['', en.stkAddedToSaved]));
    expect(awa.store.currentPacks().map(({ kind, stickers }) => [kind, stickers.length])).toEqual([['saved', 1]]);
    await awa.backend.supabase.from('sticker_packs').delete().eq('owner', awa.id).throwOnError();
  }
});

test('A shared pack opens only with its link, and whoever added it keeps it when sharing stops', async () => {
  const [awa, bih] = [await person('Awa'), await person('Bih')];
  const { id } = await awa.packs.createPack('Cats');
  for (const emoji of ['1', '2', '3', '4', '5']) await awa.packs.addSticker(id, picture(emoji), emoji);
  const link = await awa.sharing.sharePack(id);
  expect(await awa.sharing.sharePack(id)).toBe(link);
  await awa.packs.addSticker(id, picture('6'), '6');
  const { k } = awa.links.parsePackLink(link)!;
  const preview = (await bih.sharing.previewPack(id, k))!;
  expect(preview).toMatchObject({ name: 'Cats', ownerName: 'Awa', mine: false });
  expect(await seen(bih, await bih.sharing.previewStickerUri(preview.stickers[5]!))).toBe('6');

  // The fifth copy fails, so all others must be removed.
  let copies = 0;
  network.disturb((address) => (/object\/copy/.test(address) && ++copies === 5 ? refusal : undefined));
  await expect(bih.sharing.addSharedPack(preview)).rejects.toThrow();
  network.disturb();
  expect([shown(bih), await stored(bih), await bih.store.refreshPacks()]).toEqual([[], 0, []]);

  const added = await bih.sharing.addSharedPack(preview);
  await awa.sharing.unsharePack(id);
  expect(await bih.sharing.previewPack(id, k)).toBeNull();
  const again = awa.links.parsePackLink(await awa.sharing.sharePack(id))!;
  expect(again.k).not.toBe(k);
  expect((await bih.sharing.previewPack(id, k))!.stickers).toEqual([]);
  await awa.packs.deletePack(id);
  const last = added.stickers[4]!;
  await bih.pictures.forgetLocal(last);
  expect([shown(bih), await stored(bih)]).toEqual([[['Cats', '123456']], 6]);
  expect(await seen(bih, await bih.pictures.stickerUri(last))).toBe('5');
});

test('The 31st sticker and the 21st pack are refused, even if this device does not know how many there are', async () => {
  const awa = await person('Awa');
  const first = await awa.packs.createPack('1');
  const rows = Array.from({ length: 30 }, () => ({
    id: crypto.randomUUID(),
    pack: first.id,
    media_path: `${awa.id}/${crypto.randomUUID()}.bin`,
    mime: 'image/webp',
    size: 1,
    key_lock: 'lock',
  }));
  await awa.backend.supabase.from('stickers').insert(rows).throwOnError();
  const packs = Array.from({ length: 19 }, (_, index) => ({ name: `${index + 2}` }));
  await awa.backend.supabase.from('sticker_packs').insert(packs).throwOnError();
  const { StickerCapError } = awa.types;
  for (const isKnown of [false, true]) {
    if (isKnown) await awa.store.refreshPacks();
    await expect(awa.packs.addSticker(first.id, picture('one more'))).rejects.toEqual(new StickerCapError('stickers'));
    await expect(awa.packs.createPack('one more')).rejects.toEqual(new StickerCapError('packs'));
  }
  expect([written.size > 0, await stored(awa)]).toEqual([true, 0]);
});
