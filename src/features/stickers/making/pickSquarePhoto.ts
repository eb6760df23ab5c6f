import { type MediaFrom, pickPhoto } from '@/media/pick';
import { picker } from '@/platform/picker';

/** Larger than a sticker, because the photo may be cropped again. */
const CAMERA_SIDE = 1024;

/**
 * Null when the user picked nothing. Pictures from the library are not re-encoded, which preserves their transparency.
 */
export async function pickSquarePhoto(from: MediaFrom = 'library'): Promise<string | null> {
  if (from === 'library') return (await picker.fromLibrary({ square: true }))[0]?.uri ?? null;
  const photo = await pickPhoto('camera', CAMERA_SIDE);
  return photo === 'cancelled' ? null : photo.uri;
}
