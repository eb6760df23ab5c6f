import { showAlert } from '@/foundation/alerts';
import type { Dictionary } from '@/i18n/en';
import { NoKeysError, PackGoneError, StickerCapError } from '../packs/types';
import { NotAPicture, StickerTooBig } from './stickerFile';

/** Goes by the error's class alone, because its message can contain any text. */
export function stickerErrorText(error: unknown, t: Dictionary): string {
  if (error instanceof StickerCapError) return error.which === 'packs' ? t.stkPackCap : t.stkStickerCap;
  if (error instanceof StickerTooBig) return t.stkTooBig;
  if (error instanceof NotAPicture) return t.stkNotPicture;
  if (error instanceof PackGoneError) return t.stkPackGone;
  return error instanceof NoKeysError ? t.stkNeedKeys : t.actionFailed;
}

export const alertStickerError = (error: unknown, t: Dictionary): void => showAlert('', stickerErrorText(error, t));
