/** What a status becomes when it is sent to chats. */
import type { Draft } from '@/messaging/outbox/outbox';
import { files } from '@/platform/files';

/** As the address of the screen has it. */
export interface StatusShare {
  /** "text", "image", "video" or "voice". */
  sk: string;
  /** Its medium as a file on this device. */
  su?: string;
  /** Its text or caption. */
  stx?: string;
  /** Size in pixels, and duration in ms. */
  sw?: string;
  sh?: string;
  sms?: string;
}

const MEDIA = ['image', 'video', 'voice'] as const;

export const mediumOf = ({ sk }: StatusShare) => MEDIA.find((kind) => kind === sk);

/** Anybody can write an address that opens the screen, and no other file of the user's may leave with it. */
function isInCache(uri: string): boolean {
  try {
    return uri.startsWith(`${files.cacheFolder}/`) && !decodeURIComponent(uri).split('/').includes('..');
  } catch {
    return false;
  }
}

/** A photo that is not there would go as its caption alone. */
export const canSendStatus = (share: StatusShare): boolean =>
  mediumOf(share) ? isInCache(share.su ?? '') : share.sk === 'text' && !!share.stx?.trim();

/** Somebody else's device wrote the numbers, and the backend refuses a message with one that it can't hold. */
function positive(text?: string): number | null {
  const value = Math.round(Number(text));
  return value > 0 && value < 2 ** 31 ? value : null;
}

export function statusCopy(
  share: StatusShare,
  conv: string,
  { id, at, thumb }: { id: string; at: number; thumb?: string },
): Draft {
  const kind = mediumOf(share) ?? 'text';
  const { su, stx = '', sw, sh, sms } = share;
  const isFilm = kind === 'video' || kind === 'voice';
  return {
    id,
    conversation_id: conv,
    created_at: new Date(at).toISOString(),
    kind,
    body: kind === 'voice' ? '' : stx,
    width: positive(sw),
    height: positive(sh),
    duration_ms: isFilm ? positive(sms) : null,
    ...(kind !== 'text' && { localUri: su }),
    ...(kind === 'video' && thumb && { localThumb: thumb }),
  };
}
