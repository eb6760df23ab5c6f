/**
 * Owns the sticker files on this device. Each sticker is downloaded and
 * decrypted once, then cached until the account signs out.
 */
import { supabase } from '@/foundation/backend/backend';
import { activeUid } from '@/foundation/stores/account';
import { newId } from '@/foundation/text/ids';
import { openMyKey } from '@/keys/stickerKeys';
import { unlockBytes } from '@/media/mediaSource';
import { files } from '@/platform/files';
import { STICKER_BUCKET, type Sticker } from './types';

const LINK_SECONDS = 600;

export interface Named {
  id: string;
  mime: string;
}

const uriOf = ({ id, mime }: Named) =>
  files.join(files.cacheFolder, 'stickers-lib', `${id}.${mime === 'image/gif' ? 'gif' : 'webp'}`);

/** Null when this device has no copy: the system may clear the cache at any time. */
export const localStickerUri = async (sticker: Named): Promise<string | null> => {
  const uri = uriOf(sticker);
  return (await files.info(uri))?.size ? uri : null;
};

export async function rememberLocal(sticker: Named, plain: Uint8Array): Promise<void> {
  await files.writeBytes(uriOf(sticker), plain).catch(() => {});
}

export async function copyLocal(from: Named, to: Named): Promise<void> {
  const here = await localStickerUri(from);
  if (here) await files.copy(here, uriOf(to));
}

export const forgetLocal = (sticker: Named): Promise<void> => files.remove(uriOf(sticker)).catch(() => {});

/** Reads a local file or a URL. */
export async function readBytes(uri: string): Promise<Uint8Array> {
  if (!/^https?:/i.test(uri)) return files.readBytes(uri);
  const fetched = files.join(files.cacheFolder, 'sticker-tmp', `${newId()}.dl`);
  try {
    const { status } = await files.download(uri, fetched);
    if (status < 200 || status > 299) throw new Error(`download ${status}`);
    return await files.readBytes(fetched);
  } finally {
    await files.remove(fetched).catch(() => {});
  }
}

/** Writes a temporary file, which the caller must remove. */
export async function writeTemp(bytes: Uint8Array, ending: string): Promise<string> {
  const uri = files.join(files.cacheFolder, 'sticker-tmp', `${newId()}.${ending}`);
  await files.writeBytes(uri, bytes);
  return uri;
}

async function fetchAndUnlock(sticker: Named, path: string, fileKey: string): Promise<string> {
  const account = activeUid();
  const { data, error } = await supabase.storage.from(STICKER_BUCKET).createSignedUrl(path, LINK_SECONDS);
  if (!data?.signedUrl) throw error ?? new Error('no link');
  const plain = await unlockBytes(await readBytes(data.signedUrl), fileKey);
  // Signing out removed all sticker files from this device, and a late download must not bring one back.
  if (activeUid() !== account) throw new Error('signed out');
  await rememberLocal(sticker, plain);
  const uri = await localStickerUri(sticker);
  if (!uri) throw new Error('not kept');
  return uri;
}

const fetching = new Map<string, Promise<string>>();

/** Resolves to the sticker's picture as a local file. Simultaneous calls share one download. */
export function openSticker(sticker: Named, path: string, keyOf: () => Promise<string | null>): Promise<string> {
  const running = fetching.get(sticker.id);
  if (running) return running;
  const open = async () => {
    const here = await localStickerUri(sticker);
    if (here) return here;
    const fileKey = await keyOf();
    if (!fileKey) throw new Error('locked');
    return fetchAndUnlock(sticker, path, fileKey);
  };
  const opening = open().finally(() => fetching.delete(sticker.id));
  fetching.set(sticker.id, opening);
  return opening;
}

export const stickerUri = (sticker: Sticker): Promise<string> =>
  openSticker(sticker, sticker.media_path, () => openMyKey(sticker.id, sticker.key_lock));
