/** Seals small things and writes them as text. All that is locked with the account's keys goes through here. */
import { concat, toBase64, utf8 } from '@/foundation/text/bytes';
import { LABELS } from '@/foundation/text/labels';
import { randomBytes } from '@/foundation/text/random';
import { decodeBase64Shared } from '@/platform/base64';
import { crypt } from '@/platform/crypto';
import type { CipherKey } from '@/platform/types';

const NONCE = 12;
/** A nonce fills its base64 letters to the last bit, so it can be written and read in one go with what follows it. */
const NONCE_LETTERS = 16;

type Sealed = [nonce: string, sealed: string];

export async function seal(key: CipherKey, plain: Uint8Array, label: Uint8Array): Promise<Sealed> {
  const nonce = randomBytes(NONCE);
  const text = toBase64(concat(nonce, await crypt.seal(key, nonce, plain, label)));
  return [text.slice(0, NONCE_LETTERS), text.slice(NONCE_LETTERS)];
}

/** Rejects when anything was changed, or sealed under another key or label. */
export function open(key: CipherKey, [nonce, sealed]: Readonly<Sealed>, label: Uint8Array): Promise<Uint8Array> {
  const bytes = decodeBase64Shared(nonce + sealed);
  return crypt.open(key, bytes.subarray(0, NONCE), bytes.subarray(NONCE), label);
}

/** What is sealed or derived for one purpose never opens or comes out for another. */
export const labelled = (...parts: string[]): Uint8Array => utf8(parts.join(LABELS.separator));

const MOST_LABELS = 1000;

/**
 * Labels that differ in their last part only, such as a chat or a reader. A page of messages shares them, and the browser
 * takes longer to turn a short text into bytes than to open a seal.
 */
export function labelsOf(...start: string[]): (last: string) => Uint8Array {
  const made = new Map<string, Uint8Array>();
  return (last) => {
    let bytes = made.get(last);
    if (!bytes) {
      if (made.size >= MOST_LABELS) made.clear();
      bytes = labelled(...start, last);
      made.set(last, bytes);
    }
    return bytes;
  };
}
