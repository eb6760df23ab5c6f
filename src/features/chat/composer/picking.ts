/** Lets the user pick photos, videos, documents and contacts, and leaves out what is too long or too large. */
import { showAlert, showAlertFirst } from '@/foundation/alerts';
import { ensurePermission } from '@/foundation/ui/permissions';
import type { Dictionary } from '@/i18n/en';
import { fittingOf, type Trim } from '@/media/fitting';
import { canSplitFiles, checkSend, mediaLimits, tooBigText } from '@/media/limits';
import { type MediaFrom, type MediaItem, pickDocument, pickMedia } from '@/media/pick';
import { withoutMetadata } from '@/media/prepare';
import { addressBook } from '@/platform/addressBook';
import { numberReader } from '@/session/phoneNumbers';

/**
 * An image that can't be decoded. Sent as a document, it would still contain the camera's metadata, such as the place.
 */
const isBroken = ({ kind, mime = '' }: MediaItem) => kind === 'file' && /^image\/(?!svg)/.test(mime);

/** Videos that can't be decoded are sent as documents, so their metadata has to be removed here. */
const withoutPlace = async (item: MediaItem): Promise<MediaItem> =>
  item.kind === 'file' && item.mime?.startsWith('video/') ? { ...item, uri: await withoutMetadata(item.uri) } : item;

/** Null if there is nothing to send. */
export async function pickFitting(from: MediaFrom, t: Dictionary, trim: Trim): Promise<MediaItem[] | null> {
  if (!(await ensurePermission(from === 'camera' ? 'camera' : 'photos', t))) return null;
  try {
    let leftOut = 0;
    const onLeftOut = (count: number) => {
      leftOut = count;
    };
    const picked = await pickMedia(from, 'both', { onLeftOut });
    if (picked === 'cancelled') return null;
    const readable = picked.filter((item) => !isBroken(item));
    const broken = picked.length - readable.length;
    const skipped = readable.length ? t.mediaSkipped(broken + leftOut) : '';
    if (broken) await showAlertFirst([t.mediaFailed, skipped].filter(Boolean).join('\n\n'));
    else if (leftOut) await showAlertFirst(skipped);
    return await fittingOf(await Promise.all(readable.map(withoutPlace)), t, trim);
  } catch {
    showAlert('', t.mediaFailed);
    return null;
  }
}

/** Null if there is nothing to send. */
export async function pickFittingDocument(t: Dictionary): Promise<MediaItem | null> {
  try {
    const item = await pickDocument();
    if (item === 'cancelled') return null;
    const refusal = checkSend({ kind: 'file', bytes: item.size, canSplit: canSplitFiles() }, mediaLimits());
    if (!refusal) return item;
    showAlert('', tooBigText(t, refusal));
  } catch {
    showAlert('', t.mediaFailed);
  }
  return null;
}

/** The contact that the user chose to send, or null. `ownPhone` tells the country of numbers without a country code. */
export async function pickContact(ownPhone: string, t: Dictionary): Promise<{ name: string; phone: string } | null> {
  if (addressBook.exists && !(await ensurePermission('contacts', t))) return null;
  try {
    const chosen = await addressBook.chooseOne?.();
    if (!chosen) return null;
    const [number = ''] = chosen.numbers;
    const phone = numberReader(ownPhone)(number) ?? number.replace(/[^\d+]/g, '');
    if (phone) return { name: chosen.name, phone };
    showAlert('', t.contactNoNumber);
  } catch {
    showAlert('', t.actionFailed);
  }
  return null;
}
