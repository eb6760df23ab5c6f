import { showAlert, showAlertFirst } from '@/foundation/alerts';
import { ensurePermission } from '@/foundation/ui/permissions';
import type { Dictionary } from '@/i18n/en';
import { fittingOf, type Trim } from '@/media/fitting';
import { type MediaFrom, type MediaItem, pickMedia } from '@/media/pick';

/** Lets the user pick photos and videos for a status. Null when there is nothing to post. */
export async function chooseForStatus(from: MediaFrom, t: Dictionary, trim: Trim): Promise<MediaItem[] | null> {
  if (!(await ensurePermission(from === 'camera' ? 'camera' : 'photos', t))) return null;
  let leftOut = 0;
  const onLeftOut = (count: number) => {
    leftOut = count;
  };
  const items = await pickMedia(from, 'both', { status: true, onLeftOut }).catch(() => 'cancelled' as const);
  if (items === 'cancelled') return null;
  if (leftOut) await showAlertFirst(t.mediaSkipped(leftOut));
  // The picker returns pictures and videos that it can't read as plain files.
  const shown = items.filter(({ kind }) => kind !== 'file');
  if (shown.length === 0) showAlert('', t.mediaFailed);
  return fittingOf(shown, t, trim, true);
}
