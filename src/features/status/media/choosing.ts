import { showAlert } from '@/foundation/alerts';
import { ensurePermission } from '@/foundation/ui/permissions';
import type { Dictionary } from '@/i18n/en';
import { fittingOf, type Trim } from '@/media/fitting';
import { type MediaFrom, type MediaItem, pickMedia } from '@/media/pick';

/** Brings photos and videos to a status. Null when there is nothing to post. */
export async function chooseForStatus(from: MediaFrom, t: Dictionary, trim: Trim): Promise<MediaItem[] | null> {
  if (!(await ensurePermission(from === 'camera' ? 'camera' : 'photos', t))) return null;
  const items = await pickMedia(from, 'both', { status: true }).catch(() => 'cancelled' as const);
  if (items === 'cancelled') return null;
  // What can't be opened as a picture or a film comes as a file.
  const shown = items.filter(({ kind }) => kind !== 'file');
  if (shown.length === 0) showAlert('', t.mediaFailed);
  return fittingOf(shown, t, trim, true);
}
