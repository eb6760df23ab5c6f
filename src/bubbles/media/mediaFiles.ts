/** Finds the files of a message: first a copy on this device, then the file in the server's storage. */
import { cachedImage, mediaSource } from '@/media/mediaSource';
import { trustPicture } from '@/media/pictureCheck';
import { MediaGoneError } from '@/media/signedLinks';
import type { Message } from '@/messaging/types';
import { files } from '@/platform/files';
import { textOf } from '../contents';

export interface MediaFile {
  /** Id of the message. Its last URL stays in use until a file from this device is ready, so that nothing flickers. */
  id?: string;
  local?: string | null;
  path?: string | null;
  /** Key of an encrypted file. */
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

/** The preview image of a video. */
export const thumbnailOf = ({ id, localThumb, meta }: Message): MediaFile => ({
  id,
  local: localThumb,
  path: textOf(meta?.thumb),
  key: textOf(meta?.tk),
  ext: 'jpg',
});

/** A forwarded message gets its file only when it is sent; any other message without a file never gets one. */
export const hasNoFile = ({ media_path, localUri, pending, failed }: Message): boolean =>
  !(media_path || localUri || pending || failed);

const SMALL = ['jpg', 'png', 'webp'];

/** The system may have cleared its caches, and with them files that a message still refers to. */
export const fileExists = async (uri?: string | null): Promise<boolean> =>
  !!uri && (!uri.startsWith('file:') || !!(await files.info(uri)));

/** Gives a URL that can be displayed or played. */
export async function mediaUrlOf({ local, path, key, ext, parts }: MediaFile): Promise<string> {
  if (await fileExists(local)) {
    const own = await files.showable(local!);
    trustPicture(own);
    return own;
  }
  if (!path) throw new Error('no file');
  const isSmall = !key && !(parts && parts > 1) && SMALL.includes(ext);
  return files.showable(await (isSmall ? cachedImage(path, ext) : mediaSource(path, key, ext, parts)));
}

/**
 * Gives the complete file on this device, for the gallery and for other apps. Downloads are kept under `name` in a
 * cache folder, where they appear only once they are complete.
 */
export async function localCopy({ local, path, key, ext, parts }: MediaFile, folder: string, name: string) {
  if (await fileExists(local)) return local!;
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
