import { crypt } from '@/platform/crypto';

/** Libraries draw from the global source, which the phone's engine does not have; one that is there stays. */
const root = globalThis as { crypto?: Partial<Crypto> };
root.crypto ??= {};
root.crypto.getRandomValues ??= (array) => {
  if (array) {
    const { buffer, byteOffset, byteLength } = array as ArrayBufferView;
    new Uint8Array(buffer, byteOffset, byteLength).set(crypt.randomBytes(byteLength));
  }
  return array;
};

/** For keys, nonces, passwords and codes. */
export const randomBytes = (length: number): Uint8Array => crypt.randomBytes(length);
