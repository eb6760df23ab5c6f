/** Brings photos, videos, documents and contacts from the device to the composer, without what is too long or too large. */
import type { VideoTrimmer } from '@/features/capture';
import { showAlert } from '@/foundation/alerts';
import { ensurePermission } from '@/foundation/ui/permissions';
import type { Dictionary } from '@/i18n/en';
import {
  canCompressVideo,
  canSplitFiles,
  canTrimVideo,
  checkSend,
  type MediaLimits,
  mediaLimits,
  type SendRefusal,
  tooBigText,
} from '@/media/limits';
import { type MediaFrom, type MediaItem, pickDocument, pickMedia } from '@/media/pick';
import { addressBook } from '@/platform/addressBook';
import { numberReader } from '@/session/phoneNumbers';

interface Device {
  canCompress: boolean;
  canSplit: boolean;
}

/** Photos are made smaller before they are sent, so their size says nothing. */
const bytesOf = ({ kind, gif, size }: MediaItem) => (kind === 'image' && !gif ? 0 : size);

export function sortOut(items: readonly MediaItem[], limits: MediaLimits, device: Device) {
  const fits: MediaItem[] = [];
  const refusals: SendRefusal[] = [];
  for (const item of items) {
    const { kind, durationMs } = item;
    const refusal = kind !== 'file' && checkSend({ kind, bytes: bytesOf(item), ms: durationMs, ...device }, limits);
    if (refusal) refusals.push(refusal);
    else fits.push(item);
  }
  return { fits, refusals };
}

/** A file that calls itself a picture and can't be opened as one. As a document it would go out with all that the camera noted. */
const isBroken = ({ kind, mime = '' }: MediaItem) => kind === 'file' && /^image\/(?!svg)/.test(mime);

type Trim = VideoTrimmer['ask'];

/** Lets a part be chosen of each video that is too long; those of which none was chosen are left out. */
async function trimmed(items: readonly MediaItem[], limits: MediaLimits, trim: Trim): Promise<MediaItem[]> {
  const fitting: MediaItem[] = [];
  for (const item of items) {
    const isTooLong = item.kind === 'video' && checkSend({ kind: 'video', ms: item.durationMs }, limits);
    const part = isTooLong ? await trim(item, limits.videoMaxMs) : item;
    if (part) fitting.push(part);
  }
  return fitting;
}

/** Null when there is nothing to send. */
export async function pickFitting(from: MediaFrom, t: Dictionary, trim: Trim): Promise<MediaItem[] | null> {
  if (!(await ensurePermission(from === 'camera' ? 'camera' : 'photos', t))) return null;
  try {
    const picked = await pickMedia(from);
    if (picked === 'cancelled') return null;
    const readable = picked.filter((item) => !isBroken(item));
    const broken = picked.length - readable.length;
    if (broken) showAlert('', readable.length ? `${t.mediaFailed}\n\n${t.mediaSkipped(broken)}` : t.mediaFailed);
    const limits = mediaLimits();
    const items = canTrimVideo() ? await trimmed(readable, limits, trim) : readable;
    const device = { canCompress: canCompressVideo(), canSplit: canSplitFiles() };
    const { fits, refusals } = sortOut(items, limits, device);
    if (refusals[0]) showAlert('', tooBigText(t, refusals[0], refusals.length, items.length));
    return fits.length ? fits : null;
  } catch {
    showAlert('', t.mediaFailed);
    return null;
  }
}

/** Null when there is nothing to send. */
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

/** Somebody whose card can be sent; null when there is nobody. `ownPhone` tells the country of numbers without its code. */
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
