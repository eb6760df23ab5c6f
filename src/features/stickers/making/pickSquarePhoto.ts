import { type MediaFrom, pickPhoto } from '@/media/pick';
import { picker } from '@/platform/picker';
import { readBytes } from '../packs/stickerFiles';
import { sniff } from './sniff';
import { NotAPicture } from './stickerFile';

/** Larger than a sticker, because the photo may be cropped again. */
const CAMERA_SIDE = 1024;

/**
 * Null when the user picked nothing. Pictures from the library are not re-encoded, which preserves their transparency.
 */
export async function pickSquarePhoto(from: MediaFrom = 'library'): Promise<string | null> {
  if (from === 'library') {
    const [picked] = await picker.fromLibrary({ square: true });
    // Browsers offer all files, and tell no type for some pictures.
    if (picked?.kind === 'file' && sniff(await readBytes(picked.uri)).type === 'other') throw new NotAPicture();
    return picked?.uri ?? null;
  }
  const photo = await pickPhoto('camera', CAMERA_SIDE);
  return photo === 'cancelled' ? null : photo.uri;
}
