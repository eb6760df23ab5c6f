/** Turns any picture into a sticker within the size limits, or rejects it. */
import { files } from '@/platform/files';
import { imageTools } from '@/platform/imageTools';
import { picker } from '@/platform/picker';
import { readBytes } from '../packs/stickerFiles';
import { sniff } from './sniff';

/** Ready to be added to a pack. */
export interface StickerFile {
  bytes: Uint8Array;
  mime: 'image/webp' | 'image/gif';
  animated: boolean;
}

export class StickerTooBig extends Error {
  override name = 'StickerTooBig';
  constructor() {
    super('sticker too big');
  }
}

export class NotAPicture extends Error {
  override name = 'NotAPicture';
  constructor() {
    super('not a picture');
  }
}

const STATIC_MAX = 102_400;
const ANIMATED_MAX = 512_000;
export const STICKER_SIDE = 512;
/** A larger file can't become a sticker, so it is not even read. */
const LARGEST_PICKED = 2_048_000;

/** Side in pixels and quality. They are tried in this order until the file is small enough. */
const LADDER = [
  [STICKER_SIDE, 0.82],
  [STICKER_SIDE, 0.68],
  [STICKER_SIDE, 0.52],
  [448, 0.5],
  [384, 0.45],
  [320, 0.4],
] as const;

/** Makes a still sticker from the middle of a picture. */
export async function makeStatic(uri: string): Promise<StickerFile> {
  for (const [side, quality] of LADDER) {
    const made = await imageTools.toSquareWebp(uri, side, quality);
    // The temporary file must be removed here, since nothing else does it.
    const bytes = await readBytes(made).finally(() => files.remove(made).catch(() => {}));
    if (bytes.length <= STATIC_MAX) return { bytes, mime: 'image/webp', animated: false };
  }
  throw new StickerTooBig();
}

export async function fileToSticker(uri: string, given?: Uint8Array): Promise<StickerFile> {
  const bytes = given ?? (await readBytes(uri));
  const { type, animated } = sniff(bytes);
  if (type === 'other') throw new NotAPicture();
  // Re-encoding would remove the animation.
  if (animated && bytes.length > ANIMATED_MAX) throw new StickerTooBig();
  if (animated || (type === 'webp' && bytes.length <= STATIC_MAX)) {
    return { bytes, mime: type === 'gif' ? 'image/gif' : 'image/webp', animated };
  }
  return makeStatic(uri);
}

/** Null when the user picked nothing. */
export async function pickAnimated(): Promise<StickerFile | null> {
  const file = await picker.document(['image/webp', 'image/gif']);
  if (!file) return null;
  if (file.size > LARGEST_PICKED) throw new StickerTooBig();
  return fileToSticker(file.uri);
}
