/** Where the files of a message are to be had: a copy on this device first, then what is stored. */
import { cachedImage, mediaSource } from '@/media/mediaSource';
import { MediaGoneError } from '@/media/signedLinks';
import type { Message } from '@/messaging/types';
import { files } from '@/platform/files';
import { textOf } from '../contents';

export interface MediaFile {
  /** The message. An address that was found for it holds until the next one comes, so that nothing flickers. */
  id?: string;
  local?: string | null;
  path?: string | null;
  /** The key of an encrypted file. */
  key?: string | null;
  ext: string;
  parts?: number | null;
}

export const photoOf = ({ id, localUri, media_path, meta }: Message): MediaFile => ({
  id,
  local: localUri,
  path: media_path,
  key: textOf(meta?.fk),
  ext: 'jpg',
  parts: meta?.parts,
});

/** The still of a film. */
export const stillOf = ({ id, localThumb, meta }: Message): MediaFile => ({
  id,
  local: localThumb,
  path: textOf(meta?.thumb),
  key: textOf(meta?.tk),
  ext: 'jpg',
});

/** A forwarded copy gets its file only when it is sent; any other message without one never will. */
export const hasNoFile = ({ media_path, localUri, pending, failed }: Message): boolean =>
  !(media_path || localUri || pending || failed);

const SMALL = ['jpg', 'png', 'webp'];

/** The system clears caches, and with them copies that a message still names. */
export const isHere = async (uri?: string | null): Promise<boolean> =>
  !!uri && (!uri.startsWith('file:') || !!(await files.info(uri)));

/** An address that can be shown or played. */
export async function addressOf({ local, path, key, ext, parts }: MediaFile): Promise<string> {
  if (await isHere(local)) return files.showable(local!);
  if (!path) throw new Error('no file');
  const isSmall = !key && !(parts && parts > 1) && SMALL.includes(ext);
  return files.showable(await (isSmall ? cachedImage(path, ext) : mediaSource(path, key, ext, parts)));
}

/**
 * The whole file on this device, for the gallery and for other apps. One that is read from its link is kept under `name`
 * in a folder of the cache; it appears there only when all of it has arrived.
 */
export async function localCopy({ local, path, key, ext, parts }: MediaFile, folder: string, name: string) {
  if (await isHere(local)) return local!;
  if (!path) throw new Error('no file');
  const source = await mediaSource(path, key, ext, parts);
  if (!/^https?:/.test(source)) return source;
  const copy = files.join(files.cacheFolder, folder, name);
  if ((await files.info(copy))?.size) return copy;
  const { status, size } = await files.download(source, copy);
  if (status === 404) throw new MediaGoneError();
  if (!size) throw new Error(`download failed (${status})`);
  return copy;
}
