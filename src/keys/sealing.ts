/** Seals small things and writes them as text. All that is locked with the account's keys goes through here. */
import { concat, fromBase64, toBase64, utf8 } from '@/foundation/bytes';
import { LABELS } from '@/foundation/labels';
import { randomBytes } from '@/foundation/random';
import { crypt } from '@/platform/crypto';
import type { CipherKey } from '@/platform/types';

const NONCE = 12;
/** A nonce fills its base64 letters to the last bit, so it can be written and read in one go with what follows it. */
const NONCE_LETTERS = 16;

export type Sealed = [nonce: string, sealed: string];

export async function seal(key: CipherKey, plain: Uint8Array, label: Uint8Array): Promise<Sealed> {
  const nonce = randomBytes(NONCE);
  const text = toBase64(concat(nonce, await crypt.seal(key, nonce, plain, label)));
  return [text.slice(0, NONCE_LETTERS), text.slice(NONCE_LETTERS)];
}

/** Rejects when anything was changed, or sealed under another key or label. */
export function open(key: CipherKey, [nonce, sealed]: Readonly<Sealed>, label: Uint8Array): Promise<Uint8Array> {
  const bytes = fromBase64(nonce + sealed);
  return crypt.open(key, bytes.subarray(0, NONCE), bytes.subarray(NONCE), label);
}

/** The browser takes longer to turn a short text into bytes than to open a seal, and a page of messages shares its labels. */
const labels = new Map<string, Uint8Array>();
const MOST_LABELS = 1000;

/** What is sealed or derived for one purpose never opens or comes out for another. */
export function labelled(...parts: string[]): Uint8Array {
  const text = parts.join(LABELS.separator);
  let bytes = labels.get(text);
  if (!bytes) {
    if (labels.size >= MOST_LABELS) labels.clear();
    bytes = utf8(text);
    labels.set(text, bytes);
  }
  return bytes;
}
