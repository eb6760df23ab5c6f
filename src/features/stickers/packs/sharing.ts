/**
 * Shares packs through links that contain the key to their stickers.
 * Whoever adds a pack gets copies, which no longer need the link.
 */
import { supabase } from '@/foundation/backend/backend';
import { callProcedure } from '@/foundation/backend/procedure';
import { newId } from '@/foundation/text/ids';
import { myRing } from '@/keys/ringStore';
import {
  lockKeyForMe,
  lockShareKeyForMe,
  newShareKey,
  openMyKey,
  openShareKey,
  unwrapWithShareKey,
  wrapWithShareKey,
} from '@/keys/stickerKeys';
import { createPack, removeObjects, updatePack } from './packChanges';
import { packLink } from './packLinks';
import { capOr, changePack } from './packRules';
import { currentPacks, keyOwner, packById, patch, refreshPacks, STICKER_COLUMNS } from './packStore';
import { copyLocal, openSticker } from './stickerFiles';
import { MAX_PACKS, MAX_PER_PACK, STICKER_BUCKET, type Sticker, StickerCapError, type StickerPack } from './types';

export interface PreviewSticker extends Pick<Sticker, 'id' | 'media_path' | 'animated' | 'emoji' | 'mime'> {
  /** Key of the sticker's file. */
  key: string;
}

export interface SharedPackPreview {
  id: string;
  name: string;
  owner: string;
  ownerName: string;
  /** The stickers that the link's key can decrypt. */
  stickers: PreviewSticker[];
  /** The pack belongs to the user. */
  mine: boolean;
}

/** Resolves to the link. A pack that is already shared keeps its link. */
export async function sharePack(id: string): Promise<string> {
  const owner = keyOwner();
  // Another device may have shared the pack or added stickers. A sticker
  // without a key below would be unreadable for everybody.
  await refreshPacks();
  const pack = packById(id);
  if (!pack) throw new Error('no pack');
  if (pack.kind === 'saved') throw new Error('saved pack');
  let lock = pack.shared ? pack.share_lock : null;
  let shareKey = lock && (await openShareKey(id, lock));
  if (!shareKey) {
    shareKey = newShareKey();
    lock = await lockShareKeyForMe(id, shareKey);
  }
  const keys: Record<string, string> = {};
  for (const sticker of pack.stickers) {
    const fileKey = await openMyKey(sticker.id, sticker.key_lock);
    if (fileKey) keys[sticker.id] = await wrapWithShareKey(shareKey, id, sticker.id, fileKey);
  }
  await callProcedure('share_sticker_pack', { p_pack: id, p_lock: lock!, p_keys: keys });
  patch(owner, (packs) =>
    changePack(packs, id, ({ stickers }) => ({
      shared: true,
      share_lock: lock,
      stickers: stickers.map((sticker) => ({ ...sticker, share_key: keys[sticker.id] ?? null })),
    })),
  );
  return packLink(id, shareKey);
}

/** All links to the pack stop working. Sharing it again creates a new key. */
export async function unsharePack(id: string): Promise<void> {
  const owner = keyOwner();
  await updatePack(id, { shared: false });
  patch(owner, (packs) =>
    changePack(packs, id, ({ stickers }) => ({
      shared: false,
      share_lock: null,
      stickers: stickers.map((sticker) => ({ ...sticker, share_key: null })),
    })),
  );
}

interface PreviewAnswer {
  id: string;
  name: string;
  owner: string;
  owner_name: string | null;
  stickers: (Omit<PreviewSticker, 'key'> & { share_key: string | null })[];
}

/** Null when the pack is not shared. */
export async function previewPack(id: string, shareKey: string): Promise<SharedPackPreview | null> {
  const answer = await callProcedure<PreviewAnswer | null>('sticker_pack_preview', { p_pack: id });
  if (!answer) return null;
  const opened = await Promise.all(
    answer.stickers.map(async ({ share_key, ...sticker }) => {
      const key = share_key && (await unwrapWithShareKey(shareKey, answer.id, sticker.id, share_key));
      return key ? [{ ...sticker, key }] : [];
    }),
  );
  const { name, owner, owner_name } = answer;
  const mine = owner === myRing()?.userId;
  return { id: answer.id, name, owner, ownerName: owner_name ?? '', stickers: opened.flat(), mine };
}

/** Name of the cached file of a sticker in a preview. */
export const previewName = ({ id, mime }: PreviewSticker) => ({ id: `pv-${id}`, mime });

export const previewStickerUri = (sticker: PreviewSticker): Promise<string> =>
  openSticker(previewName(sticker), sticker.media_path, async () => sticker.key);

/** Number of files copied in parallel. */
const PARALLEL = 4;

export async function addSharedPack(preview: SharedPackPreview): Promise<StickerPack> {
  const owner = keyOwner();
  const packs = currentPacks().length ? currentPacks() : await refreshPacks();
  if (packs.length >= MAX_PACKS) throw new StickerCapError('packs');
  const pack = await createPack(preview.name);
  const copies: string[] = [];

  const copy = async ({ key, ...sticker }: PreviewSticker, index: number) => {
    const id = newId();
    const media_path = `${owner}/${newId()}.bin`;
    // A copy may exist even if the response was lost.
    copies.push(media_path);
    const { error } = await supabase.storage.from(STICKER_BUCKET).copy(sticker.media_path, media_path);
    if (error) throw error;
    return {
      ...sticker,
      id,
      pack: pack.id,
      media_path,
      pos: index + 1,
      size: 0,
      key_lock: await lockKeyForMe(id, key),
    };
  };

  try {
    const wanted = preview.stickers.slice(0, MAX_PER_PACK);
    const rows: Awaited<ReturnType<typeof copy>>[] = [];
    for (let from = 0; from < wanted.length; from += PARALLEL) {
      const group = wanted.slice(from, from + PARALLEL).map((sticker, index) => copy(sticker, from + index));
      // All copies must have finished before the cleanup, or a late one would stay behind.
      await Promise.allSettled(group);
      rows.push(...(await Promise.all(group)));
    }
    if (rows.length) {
      const { data, error } = await supabase.from('stickers').insert(rows).select(STICKER_COLUMNS);
      if (error) throw capOr(error, 'stickers');
      const stickers = data as unknown as Sticker[];
      await Promise.allSettled(stickers.map((sticker) => copyLocal(previewName(wanted[sticker.pos - 1]!), sticker)));
      patch(owner, (all) => changePack(all, pack.id, () => ({ stickers })));
    }
    return packById(pack.id) ?? pack;
  } catch (error) {
    const { error: kept } = await supabase.from('sticker_packs').delete().eq('id', pack.id);
    patch(owner, (all) => all.filter(({ id }) => id !== pack.id));
    // If the pack could not be deleted, it still needs its files.
    if (!kept && copies.length) await removeObjects(copies);
    throw error;
  }
}
