import { crypt } from '@/platform/crypto';

/** Libraries call the global `crypto`, which the phone's JavaScript engine lacks. An existing one stays. */
const root = globalThis as { crypto?: Partial<Crypto> };
root.crypto ??= {};
root.crypto.getRandomValues ??= (array) => {
  if (array) {
    const { buffer, byteOffset, byteLength } = array as ArrayBufferView;
    new Uint8Array(buffer, byteOffset, byteLength).set(crypt.randomBytes(byteLength));
  }
  return array;
};

/** Secure random bytes, for keys, nonces, passwords and codes. */
export const randomBytes = (length: number): Uint8Array => crypt.randomBytes(length);
