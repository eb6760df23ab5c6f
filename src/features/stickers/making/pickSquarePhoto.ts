import { type MediaFrom, pickPhoto } from '@/media/pick';
import { picker } from '@/platform/picker';

/** More than a sticker has, as it may be cropped once more. */
const CAMERA_SIDE = 1024;

/** Null when nothing was chosen. A picture from the library stays as it is: what shows through it still does in the sticker. */
export async function pickSquarePhoto(from: MediaFrom = 'library'): Promise<string | null> {
  if (from === 'library') return (await picker.fromLibrary({ square: true }))[0]?.uri ?? null;
  const photo = await pickPhoto('camera', CAMERA_SIDE);
  return photo === 'cancelled' ? null : photo.uri;
}
