import { showAlert } from '@/foundation/alerts';
import { ensurePermission } from '@/foundation/ui/permissions';
import type { Dictionary } from '@/i18n/en';
import { type MediaFrom, type MediaItem, pickPhoto } from './pick';

/**
 * Lets the user choose one photo, and requests the permission for it. Null when none was chosen. `square` and
 * `onPicked`: see `pickPhoto`.
 */
export async function choosePhoto(
  from: MediaFrom,
  t: Dictionary,
  side?: number,
  square?: boolean,
  onPicked?: () => void,
): Promise<MediaItem | null> {
  if (!(await ensurePermission(from === 'camera' ? 'camera' : 'photos', t))) return null;
  try {
    const photo = await pickPhoto(from, side, square, onPicked);
    return photo === 'cancelled' ? null : photo;
  } catch {
    showAlert('', t.mediaFailed);
    return null;
  }
}
