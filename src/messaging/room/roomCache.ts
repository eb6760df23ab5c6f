/** What this device remembers of a chat, so that it shows at once and without a network: its newest messages and its details. */
import { activeUid } from '@/foundation/account';
import { readPref, removePref, writePref } from '@/foundation/prefs';
import { keyValue } from '@/platform/keyValue';
import { legacyMsgsKey, msgsKey } from '../cache/pageKeys';
import { isExpired, isSettled, ms } from '../mergeMessages';
import type { ChatDetails, IsoTime, Message } from '../types';

const MAX_MESSAGES = 150;
const MAX_CHARS = 204_800;

const detailsPref = (conv: string) => `chatDetails.${conv}`;

export function cachedDetails(conv: string): ChatDetails | null {
  try {
    const details = JSON.parse(readPref(detailsPref(conv), 'null'));
    return Array.isArray(details?.members) && details.me ? details : null;
  } catch {
    return null;
  }
}

export const forgetDetails = (conv: string): void => removePref(detailsPref(conv));

export function keepDetails(uid: string, conv: string, details: ChatDetails): void {
  if (activeUid() === uid) writePref(detailsPref(conv), JSON.stringify(details));
}

/** `loose` marks messages that came while older ones may have been missed. */
type Cached = Message & { loose?: true };

export interface CachedPage {
  messages: Message[];
  /** The newest of them before which none is missing. */
  complete: Message | undefined;
}

/** The newest messages as they are stored; `complete` is the time up to which none is missing. */
export function toCache(list: readonly Message[], complete: IsoTime | undefined, now: number): string {
  const texts: string[] = [];
  let size = 0;
  for (const message of list) {
    if (!isSettled(message) || isExpired(message, now)) continue;
    const { localUri, localThumb, progress, waitWifi, paused, ...kept } = message;
    const cached: Cached = ms(message.created_at) > ms(complete) ? { ...kept, loose: true } : kept;
    const text = JSON.stringify(cached);
    size += text.length;
    if (texts.length === MAX_MESSAGES || size > MAX_CHARS) break;
    texts.push(text);
  }
  return `[${texts.join(',')}]`;
}

export async function keepPage(uid: string, conv: string, page: string): Promise<void> {
  if (activeUid() === uid) await keyValue.setItem(msgsKey(uid, conv), page);
}

export async function readPage(uid: string, conv: string, now: number): Promise<CachedPage> {
  const stored: unknown = JSON.parse((await readText(uid, conv)) ?? '[]');
  const cached = (Array.isArray(stored) ? (stored as Cached[]) : []).filter((message) => !isExpired(message, now));
  const complete = cached.find(({ loose }) => !loose);
  return { messages: cached.map(({ loose, ...message }) => message), complete };
}

async function readText(uid: string, conv: string): Promise<string | null> {
  const text = await keyValue.getItem(msgsKey(uid, conv));
  if (text || activeUid() !== uid) return text;
  // Older versions kept one page for all accounts.
  const legacy = await keyValue.getItem(legacyMsgsKey(conv));
  if (legacy && activeUid() === uid) {
    keyValue
      .setItem(msgsKey(uid, conv), legacy)
      .then(() => keyValue.removeItem(legacyMsgsKey(conv)))
      .catch(() => {});
  }
  return legacy;
}
