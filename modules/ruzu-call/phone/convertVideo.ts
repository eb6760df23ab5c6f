/** Compresses a video, or cuts a part out of it. The package can't be cancelled, so unwanted results are deleted. */
import { cleanFiles, compress, isValidFile, listFiles, trim } from 'react-native-video-trim';
import { fromUtf8 } from '@/foundation/text/bytes';
import { planMetadataRemoval } from '@/media/videoNotes';
import { files } from '@/platform/files';
import { videoTools } from '@/platform/videoTools';
import type { LongWork } from '../operations';
import { isLight, sizeFor, type VideoLook } from '../videoLooks';
import { whyEnded } from '../videoTurns';

export interface VideoTask {
  source: string;
  destination: string;
  look: VideoLook;
  /** In ms. */
  part?: { startTime: number; endTime: number };
}

/** The bit rate of the encoded audio, in bits per second. */
const SOUND_BITRATE = 128_000;
const LOOK_EVERY_MS = 1000;
const MADE = '.mp4';
/** The names of the file's formats are within these first bytes. */
const HEAD_BYTES = 32;

const uriOf = (path: string) => `file://${path}`;
const pathOf = (uri: string) => decodeURIComponent(uri.slice('file://'.length));

async function upright(uri: string) {
  const still = await videoTools.frame(uri);
  await files.remove(still.uri);
  return still;
}

/** The package reports no progress, but its file grows towards a size that is roughly known. */
function followSize(expected: number, onProgress: (done: number) => void): () => void {
  const look = async () => {
    const path = (await listFiles()).find((name) => name.endsWith(MADE));
    const size = path && (await files.info(uriOf(path)))?.size;
    if (size && isFollowed) onProgress(Math.min(0.99, size / expected));
  };
  let isFollowed = true;
  const timer = setInterval(() => look().catch(() => {}), LOOK_EVERY_MS);
  return () => {
    isFollowed = false;
    clearInterval(timer);
  };
}

export async function convertVideo(task: VideoTask, { signal, onProgress }: LongWork): Promise<string> {
  const { source, destination, look, part } = task;
  const throwIfAborted = () => {
    if (signal?.aborted) throw whyEnded(signal);
  };
  let uri = source;
  try {
    // A file shared by another app has a content URI instead of a path.
    if (!source.startsWith('file:')) {
      uri = `${destination}.source`;
      await files.copy(source, uri);
    }
    const [{ duration }, info, { width, height }] = await Promise.all([
      isValidFile(pathOf(uri)),
      files.info(uri),
      upright(uri),
    ]);
    if (!info || !(duration > 0)) throw new Error('This is no video');
    const rate = (info.size * 8000) / duration - SOUND_BITRATE;
    const size = sizeFor(look, width, height);
    if (!part && !size && isLight(look, rate)) throw new Error('The video is small already');
    throwIfAborted();

    // This copy still starts at the keyframe before the cut, with all audio from there on. Encoding removes both. Unlike
    // MP4, this format supports everything that phones record.
    const cut = part && (await trim(pathOf(uri), { ...part, outputExt: 'mov' })).outputPath;
    throwIfAborted();
    const bitrate = Math.round(rate > 0 ? Math.min(look.bitrate, rate) : look.bitrate);
    const length = part ? part.endTime - part.startTime : duration;
    const stopFollowing = onProgress && followSize(((bitrate + SOUND_BITRATE) * length) / 8000, onProgress);
    const scale = size && { width: size.width, height: size.height };
    // No frame rate is set: the package always requests a variable one too, and newer encoders refuse that contradiction.
    const { outputPath } = await compress(cut ?? pathOf(uri), { ...scale, bitrate }).finally(stopFollowing);
    throwIfAborted();

    const made = uriOf(outputPath);
    // If the phone's encoder fails, the package falls back to one whose videos no browser plays.
    if (!fromUtf8(await files.readBytes(made, 0, HEAD_BYTES)).includes('avc1'))
      throw new Error('The phone cannot encode this');
    for (const { offset, bytes } of await planMetadataRemoval(made)) await files.replaceBytes(made, offset, bytes);
    await files.move(made, destination);
    return destination;
  } finally {
    if (uri !== source) await files.remove(uri).catch(() => {});
    // This also deletes files that remained when the app ended during an earlier conversion.
    await cleanFiles().catch(() => {});
  }
}
