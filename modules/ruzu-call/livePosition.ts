/**
 * The format of a live location: a random nonce and the encrypted JSON, as base64. The encryption also authenticates the
 * message id, so a record can only be decrypted for its own message. The phone's native writer uses the same format.
 */
import { concat, fromBase64, fromUtf8, toBase64, utf8 } from '@/foundation/text/bytes';
import { LABELS } from '@/foundation/text/labels';
import { crypt } from '@/platform/crypto';
import type { Place } from '@/platform/types';

const NONCE = 12;

const additionalData = (messageId: string) => utf8(LABELS.liveLocation + LABELS.separator + messageId);

export async function lockLive(key: string, messageId: string, place: Place): Promise<string> {
  const nonce = crypt.randomBytes(NONCE);
  const ready = await crypt.prepareKey(fromBase64(key));
  const sealed = await crypt.seal(ready, nonce, utf8(JSON.stringify(place)), additionalData(messageId));
  return toBase64(concat(nonce, sealed));
}

/** Returns null if the record can't be decrypted or contains no position. */
export async function unlockLive(
  key: string,
  messageId: string,
  record: string | null | undefined,
): Promise<Partial<Place> | null> {
  if (!record) return null;
  try {
    const bytes = fromBase64(record);
    const ready = await crypt.prepareKey(fromBase64(key));
    const plain = await crypt.open(ready, bytes.subarray(0, NONCE), bytes.subarray(NONCE), additionalData(messageId));
    const value: unknown = JSON.parse(fromUtf8(plain));
    return typeof value === 'object' ? value : null;
  } catch {
    return null;
  }
}
