import { newId } from '@/foundation/text/ids';
import { files } from '@/platform/files';
import { imageTools } from '@/platform/imageTools';
import { notePhoneOnlySticker } from '../packs/recents';
import { pickSquarePhoto } from './pickSquarePhoto';
import { STICKER_SIDE } from './stickerFile';

const QUALITY = 0.85;

/** Makes a sticker that is stored only on this device. Null when the user picked no photo. */
export async function makeSticker(): Promise<string | null> {
  const photo = await pickSquarePhoto();
  if (!photo) return null;
  const kept = files.join(files.documentFolder, 'stickers', `${newId()}.webp`);
  await files.move(await imageTools.toSquareWebp(photo, STICKER_SIDE, QUALITY), kept);
  notePhoneOnlySticker(kept);
  return kept;
}
