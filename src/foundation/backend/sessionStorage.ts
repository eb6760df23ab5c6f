/**
 * Stores the backend client's session. Its refresh token gives access to the whole account, so the key-value store
 * holds only ciphertext, and the encryption key is a secure item.
 */
import { crypt } from '@/platform/crypto';
import { keyValue } from '@/platform/keyValue';
import { secureItems } from '@/platform/secureItems';
import { concat, fromBase64, fromUtf8, toBase64, utf8 } from '../text/bytes';

/** Storage key of the client's session. */
export const SESSION_KEY = 'ruzuvavi.session';
const KEY_ITEM = 'ruzuvavi.sessionKey';
const NONCE_BYTES = 12;

function storedKey(): Uint8Array | null {
  const text = secureItems.get(KEY_ITEM);
  return text ? fromBase64(text) : null;
}

let making: Promise<Uint8Array> | undefined;

/** Only writes create a key: another tab may have created one that this tab does not know yet. */
async function keyForWriting(): Promise<Uint8Array> {
  try {
    const stored = storedKey();
    if (stored) return stored;
  } catch {
    // The old key is unreadable, and all data under it are lost. New data get a new key.
  }
  // Concurrent writes share one key, and the key is stored before anything is encrypted with it.
  making ??= (async () => {
    const key = crypt.randomBytes(32);
    await secureItems.keep(KEY_ITEM, toBase64(key));
    return key;
  })().finally(() => {
    making = undefined;
  });
  return making;
}

/** Caches the decrypted session, because the client reads it before every request. */
let lastOpened: { name: string; locked: string; text: string } | undefined;

/** The client's session as this page last read or wrote it. */
export const cachedSession = (): string | undefined => (lastOpened?.name === SESSION_KEY ? lastOpened.text : undefined);

export const sessionStorage = {
  /** Null if there is no entry or it can never be decrypted. Rejects if the stores can't be read. */
  async getItem(name: string): Promise<string | null> {
    const locked = await keyValue.getItem(name);
    if (locked === null) return null;
    if (name === lastOpened?.name && locked === lastOpened.locked) return lastOpened.text;
    const key = storedKey();
    if (!key) return null;
    try {
      const bytes = fromBase64(locked);
      // The encryption authenticates the name too, so that one entry can't pass for another.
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
