/** Sorts out media that are too long or too large, after the user had the chance to trim long videos. */
import { showAlertFirst } from '@/foundation/alerts';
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
} from './limits';
import type { MediaItem } from './pick';

/** Lets the user select the part of a video to keep. Null when the user cancels. */
export type Trim = (video: MediaItem, maxMs: number) => Promise<MediaItem | null>;

interface Abilities {
  canCompress: boolean;
  canSplit: boolean;
  canTrim: boolean;
}

/** `status`: the items are for a status, whose videos have to be shorter. */
export async function sortOut(
  items: readonly MediaItem[],
  trim: Trim,
  limits: MediaLimits,
  { canTrim, ...device }: Abilities,
  status = false,
) {
  const refusalOf = ({ kind, gif, size, durationMs: ms }: MediaItem): SendRefusal | null => {
    // Photos are compressed before sending, so their size doesn't matter here.
    const bytes = kind === 'image' && !gif ? 0 : size;
    return kind === 'file' ? null : checkSend({ kind, status, bytes, ms, ...device }, limits);
  };
  const cut: MediaItem[] = [];
  for (const item of items) {
    const why = refusalOf(item)?.why;
    const isLong = canTrim && (why === 'videoTooLong' || why === 'statusVideoTooLong');
    const kept = isLong ? await trim(item, status ? limits.statusVideoMaxMs : limits.videoMaxMs) : item;
    if (kept) cut.push(kept);
  }
  const refusals = cut.map(refusalOf);
  return {
    fits: cut.filter((_, at) => !refusals[at]),
    refused: refusals.filter((refusal) => refusal !== null),
    chosen: cut.length,
  };
}

/** Returns the items that this device can send, or null if there are none. Tells the user why the others can't be sent. */
export async function fittingOf(
  items: readonly MediaItem[],
  t: Dictionary,
  trim: Trim,
  status?: boolean,
): Promise<MediaItem[] | null> {
  const device = { canCompress: canCompressVideo(), canSplit: canSplitFiles(), canTrim: canTrimVideo() };
  const { fits, refused, chosen } = await sortOut(items, trim, mediaLimits(), device, status);
  if (refused[0]) await showAlertFirst(tooBigText(t, refused[0], refused.length, chosen));
  return fits.length > 0 ? fits : null;
}
