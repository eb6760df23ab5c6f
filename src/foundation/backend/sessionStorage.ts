/**
 * Keeps the backend client's sign-in. Its refresh token is the whole account, so the key-value store gets only
 * ciphertext and the key to it lies among the secure items.
 */
import { crypt } from '@/platform/crypto';
import { keyValue } from '@/platform/keyValue';
import { secureItems } from '@/platform/secureItems';
import { concat, fromBase64, fromUtf8, toBase64, utf8 } from '../text/bytes';

/** Where the client's session lies. */
export const SESSION_KEY = 'ruzuvavi.session';
const KEY_ITEM = 'ruzuvavi.sessionKey';
const NONCE_BYTES = 12;

function storedKey(): Uint8Array | null {
  const text = secureItems.get(KEY_ITEM);
  return text ? fromBase64(text) : null;
}

let making: Promise<Uint8Array> | undefined;

/** Only writing makes a key: another tab may have made one that this tab has yet to hear of. */
async function keyForWriting(): Promise<Uint8Array> {
  try {
    const stored = storedKey();
    if (stored) return stored;
  } catch {
    // Whatever it locked is lost; what is written now must not be.
  }
  // Two writes at the same time share one key, and nothing is locked with a key that could still get lost.
  making ??= (async () => {
    const key = crypt.randomBytes(32);
    await secureItems.keep(KEY_ITEM, toBase64(key));
    return key;
  })().finally(() => {
    making = undefined;
  });
  return making;
}

/** The client asks before every request; the same ciphertext need not be opened each time. */
let lastOpened: { name: string; locked: string; text: string } | undefined;

/** The client's session as this page last read or wrote it. */
export const heldSession = (): string | undefined => (lastOpened?.name === SESSION_KEY ? lastOpened.text : undefined);

export const sessionStorage = {
  /** Null when there is nothing, or nothing that can ever be opened again. Rejects when the stores cannot be read. */
  async getItem(name: string): Promise<string | null> {
    const locked = await keyValue.getItem(name);
    if (locked === null) return null;
    if (name === lastOpened?.name && locked === lastOpened.locked) return lastOpened.text;
    const key = storedKey();
    if (!key) return null;
    try {
      const bytes = fromBase64(locked);
      // The name is bound to the content, so that one entry cannot be passed off as another.
      const plain = await crypt.open(key, bytes.subarray(0, NONCE_BYTES), bytes.subarray(NONCE_BYTES), utf8(name));
      const text = fromUtf8(plain);
      lastOpened = { name, locked, text };
      return text;
    } catch {
      return null;
    }
  },

  async setItem(name: string, text: string): Promise<void> {
    const key = await keyForWriting();
    const nonce = crypt.randomBytes(NONCE_BYTES);
    const locked = toBase64(concat(nonce, await crypt.seal(key, nonce, utf8(text), utf8(name))));
    await keyValue.setItem(name, locked);
    lastOpened = { name, locked, text };
  },

  async removeItem(name: string): Promise<void> {
    lastOpened = undefined;
    await keyValue.removeItem(name);
  },
};
