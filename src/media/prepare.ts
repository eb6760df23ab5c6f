/** Prepares media for sending: compresses them according to the data mode, and encrypts them. */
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
import { planMetadataRemoval } from './videoNotes';

const PHOTO: Record<DataMode | 'sentInHd', { side: number; quality: number }> = {
  saver: { side: D.photoSaverSide, quality: D.photoSaverQuality },
  balanced: { side: D.photoMaxSide, quality: D.photoQuality },
  hd: { side: D.photoHighSide, quality: D.photoHighQuality },
  sentInHd: { side: D.photoHdSide, quality: D.photoHdQuality },
};
const PRODUCT = { side: 900, quality: 0.68 };

/** The quality levels of the companion module, for at most 480, 720 and 1080 lines. */
const VIDEO: Record<DataMode, number> = { saver: 0, balanced: 1, hd: 2 };

async function shrink(photo: MediaItem, size: { side: number; quality: number }): Promise<MediaItem> {
  return photo.gif ? photo : { kind: 'image', ...(await imageTools.toJpeg(photo.uri, size)) };
}

/** `hd`: the sender chose HD for this photo, whatever the data mode is. */
export const preparePhoto = (photo: MediaItem, hd = false): Promise<MediaItem> =>
  shrink(photo, PHOTO[hd ? 'sentInHd' : dataMode()]);

export const prepareProductPhoto = (photo: MediaItem): Promise<MediaItem> => shrink(photo, PRODUCT);

async function newFile(folder: string, ending: string): Promise<string> {
  await files.makeFolder(folder);
  return files.join(folder, `${newId()}.${ending}`);
}

const newVideo = () => newFile(files.join(files.cacheFolder, 'video-out'), 'mp4');

/** Returns the same video without the camera's metadata, such as the location. */
export async function withoutMetadata(uri: string): Promise<string> {
  const changes = await planMetadataRemoval(uri);
  if (!changes.length) return uri;
  const copy = await newVideo();
  await files.copy(uri, copy);
  for (const { offset, bytes } of changes) await files.replaceBytes(copy, offset, bytes);
  return copy;
}

/** Returns the original video without its metadata if it can't be compressed. */
export async function prepareVideo(
  uri: string,
  width: number,
  height: number,
  hd = false,
  work?: LongWork,
): Promise<{ uri: string; size: number }> {
  const size = await fileSize(uri);
  if (!RuzuCall.canCompressVideo) return { uri: await withoutMetadata(uri), size };
  try {
    const target = await newVideo();
    const made = await RuzuCall.compressVideo(uri, target, width, height, VIDEO[hd ? 'hd' : dataMode()], work);
    const madeSize = await fileSize(made);
    if (madeSize > 0 && (size === 0 || madeSize < size)) return { uri: made, size: madeSize };
    await files.remove(made);
  } catch (error) {
    if (work?.signal?.aborted) throw error;
    // If the compression fails, the original is sent.
  }
  return { uri: await withoutMetadata(uri), size };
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

/** Creates an encrypted copy with a key of its own. */
export async function lockForUpload(
  uri: string,
  folder: string = files.join(files.cacheFolder, 'e2e-up'),
): Promise<{ uri: string; key: string }> {
  const key = newFileKey();
  const locked = await newFile(folder, 'bin');
  await lockFile(uri, locked, key);
  return { uri: locked, key };
}
