/**
 * The records in which a shared position travels: a random nonce and the sealed JSON, as base64. The id of the message is sealed
 * in with it, so that a record opens in its own message alone. The phone's native writer makes the very same.
 */
import { concat, fromBase64, fromUtf8, toBase64, utf8 } from '@/foundation/text/bytes';
import { LABELS } from '@/foundation/text/labels';
import { crypt } from '@/platform/crypto';
import type { Place } from '@/platform/types';

const NONCE = 12;

const alsoSealed = (messageId: string) => utf8(LABELS.liveLocation + LABELS.separator + messageId);

export async function lockLive(key: string, messageId: string, place: Place): Promise<string> {
  const nonce = crypt.randomBytes(NONCE);
  const ready = await crypt.prepareKey(fromBase64(key));
  const sealed = await crypt.seal(ready, nonce, utf8(JSON.stringify(place)), alsoSealed(messageId));
  return toBase64(concat(nonce, sealed));
}

/** Null for what does not open, or tells no position. */
export async function unlockLive(
  key: string,
  messageId: string,
  record: string | null | undefined,
): Promise<Partial<Place> | null> {
  if (!record) return null;
  try {
    const bytes = fromBase64(record);
    const ready = await crypt.prepareKey(fromBase64(key));
    const plain = await crypt.open(ready, bytes.subarray(0, NONCE), bytes.subarray(NONCE), alsoSealed(messageId));
    const value: unknown = JSON.parse(fromUtf8(plain));
    return typeof value === 'object' ? value : null;
  } catch {
    return null;
  }
}
