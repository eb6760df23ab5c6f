/** Brings photos and videos to a status, without what is too long or too large for one. */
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
import { type MediaFrom, type MediaItem, pickMedia } from '@/media/pick';

type Trim = VideoTrimmer['ask'];

interface Abilities {
  canCompress: boolean;
  canSplit: boolean;
  canTrim: boolean;
}

function refusalOf(item: MediaItem, limits: MediaLimits, { canCompress, canSplit }: Abilities): SendRefusal | null {
  const { kind, gif, size: bytes, durationMs: ms } = item;
  if (kind === 'video') return checkSend({ kind, status: true, bytes, ms, canCompress, canSplit }, limits);
  // Photos are made smaller before they are posted, so their size says nothing.
  return kind === 'image' ? checkSend({ kind, bytes: gif ? bytes : 0, canSplit }, limits) : null;
}

/** Lets the user cut what is too long, one video after the other, and sorts out what still does not fit. */
export async function fitting(items: readonly MediaItem[], trim: Trim, limits: MediaLimits, device: Abilities) {
  const cut: MediaItem[] = [];
  for (const item of items) {
    if (item.kind === 'file') continue;
    const isLong = device.canTrim && refusalOf(item, limits, device)?.why === 'statusVideoTooLong';
    const kept = isLong ? await trim(item, limits.statusVideoMaxMs) : item;
    if (kept) cut.push(kept);
  }
  const refusals = cut.map((item) => refusalOf(item, limits, device));
  return {
    fits: cut.filter((_, at) => !refusals[at]),
    refused: refusals.filter((refusal) => refusal !== null),
    chosen: cut.length,
  };
}

/** Null when there is nothing to post. */
export async function chooseForStatus(from: MediaFrom, t: Dictionary, trim: Trim): Promise<MediaItem[] | null> {
  if (!(await ensurePermission(from === 'camera' ? 'camera' : 'photos', t))) return null;
  const items = await pickMedia(from, 'both', { status: true }).catch(() => 'cancelled' as const);
  if (items === 'cancelled') return null;
  // What can't be opened as a picture or a film comes as a file.
  if (items.every(({ kind }) => kind === 'file')) showAlert('', t.mediaFailed);
  const device = { canCompress: canCompressVideo(), canSplit: canSplitFiles(), canTrim: canTrimVideo() };
  const { fits, refused, chosen } = await fitting(items, trim, mediaLimits(), device);
  if (refused[0]) showAlert('', tooBigText(t, refused[0], refused.length, chosen));
  return fits.length > 0 ? fits : null;
}
