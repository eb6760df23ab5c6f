/**
 * Authenticated encryption of small values, written as text. Everything that is encrypted with the account's keys goes
 * through this file.
 */
import { concat, toBase64, utf8 } from '@/foundation/text/bytes';
import { LABELS } from '@/foundation/text/labels';
import { randomBytes } from '@/foundation/text/random';
import { decodeBase64Shared } from '@/platform/base64';
import { crypt } from '@/platform/crypto';
import type { CipherKey } from '@/platform/types';

const NONCE = 12;
/** 12 bytes are exactly 16 base64 characters, so nonce and ciphertext can be encoded and decoded in one go. */
const NONCE_LETTERS = 16;

type Sealed = [nonce: string, sealed: string];

export async function seal(key: CipherKey, plain: Uint8Array, label: Uint8Array): Promise<Sealed> {
  const nonce = randomBytes(NONCE);
  const text = toBase64(concat(nonce, await crypt.seal(key, nonce, plain, label)));
  return [text.slice(0, NONCE_LETTERS), text.slice(NONCE_LETTERS)];
}

/** Rejects when the data was altered, or encrypted with another key or label. */
export function open(key: CipherKey, [nonce, sealed]: Readonly<Sealed>, label: Uint8Array): Promise<Uint8Array> {
  const bytes = decodeBase64Shared(nonce + sealed);
  return crypt.open(key, bytes.subarray(0, NONCE), bytes.subarray(NONCE), label);
}

/** A label binds encrypted data and derived keys to one purpose: with another label, decryption fails. */
export const labelled = (...parts: string[]): Uint8Array => utf8(parts.join(LABELS.separator));

const MOST_LABELS = 1000;

/**
 * Makes labels that differ only in their last part, such as a chat or reader id. Cached, because the browser takes
 * longer to encode a short text than to decrypt a message.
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
