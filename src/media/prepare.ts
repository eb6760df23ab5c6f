/** Makes media ready to travel: as small as the data mode asks, and locked. */
import { type LongWork, RuzuCall } from '@/foundation/phone/companion';
import { newId } from '@/foundation/text/ids';
import { lockFile, newFileKey } from '@/keys/lockedFile';
import { files } from '@/platform/files';
import { imageTools } from '@/platform/imageTools';
import { videoTools } from '@/platform/videoTools';
import { type DataMode, dataMode } from './dataMode';
import { MEDIA_DEFAULTS as D } from './limits';
import type { MediaItem } from './pick';
import { fileSize } from './upload';
import { forgetNotes } from './videoNotes';

const PHOTO: Record<DataMode | 'sentInHd', { side: number; quality: number }> = {
  saver: { side: D.photoSaverSide, quality: D.photoSaverQuality },
  balanced: { side: D.photoMaxSide, quality: D.photoQuality },
  hd: { side: D.photoHighSide, quality: D.photoHighQuality },
  sentInHd: { side: D.photoHdSide, quality: D.photoHdQuality },
};
const PRODUCT = { side: 900, quality: 0.68 };

/** At most 480, 720 and 1080 lines. */
const VIDEO: Record<DataMode, number> = { saver: 0, balanced: 1, hd: 2 };

async function shrink(photo: MediaItem, size: { side: number; quality: number }): Promise<MediaItem> {
  return photo.gif ? photo : { kind: 'image', ...(await imageTools.toJpeg(photo.uri, size)) };
}

/** `hd`: the sender chose HD for this one, whatever the data mode. */
export const preparePhoto = (photo: MediaItem, hd = false): Promise<MediaItem> =>
  shrink(photo, PHOTO[hd ? 'sentInHd' : dataMode()]);

export const prepareProductPhoto = (photo: MediaItem): Promise<MediaItem> => shrink(photo, PRODUCT);

async function newFile(folder: string, ending: string): Promise<string> {
  await files.makeFolder(folder);
  return files.join(folder, `${newId()}.${ending}`);
}

const newVideo = () => newFile(files.join(files.cacheFolder, 'video-out'), 'mp4');

/** The same video without what the camera noted in it, such as the place. */
export async function withoutNotes(uri: string): Promise<string> {
  const changes = await forgetNotes(uri);
  if (!changes.length) return uri;
  const copy = await newVideo();
  await files.copy(uri, copy);
  for (const { offset, bytes } of changes) await files.replaceBytes(copy, offset, bytes);
  return copy;
}

/** The video itself, without its notes, when it cannot be made smaller. */
export async function prepareVideo(
  uri: string,
  width: number,
  height: number,
  hd = false,
  work?: LongWork,
): Promise<{ uri: string; size: number }> {
  const size = await fileSize(uri);
  if (!RuzuCall.canCompressVideo) return { uri: await withoutNotes(uri), size };
  try {
    const target = await newVideo();
    const made = await RuzuCall.compressVideo(uri, target, width, height, VIDEO[hd ? 'hd' : dataMode()], work);
    const madeSize = await fileSize(made);
    if (madeSize > 0 && (size === 0 || madeSize < size)) return { uri: made, size: madeSize };
    await files.remove(made);
  } catch (error) {
    if (work?.signal?.aborted) throw error;
    // The original is better than nothing.
  }
  return { uri: await withoutNotes(uri), size };
}

export async function trimVideo(video: MediaItem, startMs: number, endMs: number, work?: LongWork): Promise<MediaItem> {
  const [start, end] = [Math.round(startMs), Math.round(endMs)];
  const { width = 0, height = 0 } = video;
  const target = await newVideo();
  const uri = await RuzuCall.trimVideo(video.uri, target, width, height, VIDEO[dataMode()], start, end, work);
  const thumbUri = await videoTools.frame(uri).then(
    (still) => still.uri,
    () => video.thumbUri,
  );
  return { ...video, uri, size: await fileSize(uri), durationMs: end - start, thumbUri };
}

/** A locked copy under a key of its own. */
export async function lockForUpload(
  uri: string,
  folder: string = files.join(files.cacheFolder, 'e2e-up'),
): Promise<{ uri: string; key: string }> {
  const key = newFileKey();
  const locked = await newFile(folder, 'bin');
  await lockFile(uri, locked, key);
  return { uri: locked, key };
}
