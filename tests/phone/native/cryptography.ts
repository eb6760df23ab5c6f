/** The native side of `react-native-quick-crypto`, as far as the app uses it. Node's own cryptography does the work. */
import type { CipherGCM, DecipherGCM, ECDH, Hash, KeyObject, Sign, Verify } from 'node:crypto';
import { bytesOf, host, stored } from './host';

/**
 * Copies a result into an array of this realm. That array fills its whole buffer, so `.buffer`
 * holds exactly these bytes, while the buffer behind a small Node `Buffer` can be a larger pool
 * shared with others.
 */
const out = (data: ArrayBuffer | Uint8Array) => bytesOf(data).buffer;
/**
 * Encoding 1 means the two numbers of the signature side by side, 64 bytes for P-256. Any other
 * value means DER, whose length varies.
 */
const signKey = (key: KeyObject, encoding: number) =>
  ({ key, dsaEncoding: encoding === 1 ? 'ieee-p1363' : 'der' }) as const;

const fillRandom = (buffer: ArrayBuffer, offset: number, size: number) => {
  // Bytes outside the range stay as they are. `set` throws a `RangeError` if the offset plus the
  // size goes past the end.
  new Uint8Array(buffer).set(bytesOf(host.crypto.randomBytes(size)), offset);
  return buffer;
};

/** The package's native objects by name. */
export const cryptography: Record<string, () => object> = {
  Random: () => ({
    randomFillSync: fillRandom,
    randomFill: async (...args: [ArrayBuffer, number, number]) => fillRandom(...args),
  }),

  // The hash lives in this closure, so `createHash` must come before `update`, and each object
  // serves one digest: Node refuses to update or digest again afterwards.
  Hash() {
    let hash: Hash;
    return {
      createHash: (algorithm: string) => {
        hash = host.crypto.createHash(algorithm);
      },
      update: (data: ArrayBuffer | string) => void hash.update(stored(data)),
      digest: () => out(hash.digest()),
    };
  },

  Pbkdf2: () => ({
    // The work blocks the thread until it is done. The promise is there only because callers
    // expect one.
    pbkdf2: async (password: ArrayBuffer, salt: ArrayBuffer, rounds: number, length: number, digest: string) =>
      out(host.crypto.pbkdf2Sync(stored(password), stored(salt), rounds, length, digest)),
  }),

  Hkdf: () => ({
    deriveKey: async (digest: string, key: ArrayBuffer, salt: ArrayBuffer, info: ArrayBuffer, length: number) =>
      out(host.crypto.hkdfSync(digest, stored(key), stored(salt), stored(info), length)),
  }),

  Cipher: () => ({
    // Node returns `undefined` for an unknown name or for lengths that don't fit, and spreading
    // that gives an empty object.
    getCipherInfo: (name: string, keyLength?: number, ivLength?: number) => ({
      ...host.crypto.getCipherInfo(name, { keyLength, ivLength }),
    }),
  }),

  CipherFactory: () => ({
    createCipher(args: { isCipher: boolean; cipherKey: ArrayBuffer; iv: ArrayBuffer }) {
      // The cast below offers the methods of both directions, but Node has `getAuthTag` only when
      // encrypting, after `final`, and `setAuthTag` only when decrypting, before `final`.
      const create = host.crypto[args.isCipher ? 'createCipheriv' : 'createDecipheriv'];
      // The algorithm is fixed, so the key must have 32 bytes.
      const cipher = create('aes-256-gcm', stored(args.cipherKey), stored(args.iv)) as CipherGCM & DecipherGCM;
      return {
        update: (data: ArrayBuffer) => out(cipher.update(stored(data))),
        // When decrypting, this throws if the tag doesn't match the data.
        final: () => out(cipher.final()),
        setAAD: (data: ArrayBuffer) => Boolean(cipher.setAAD(stored(data))),
        setAuthTag: (tag: ArrayBuffer) => Boolean(cipher.setAuthTag(stored(tag))),
        getAuthTag: () => out(cipher.getAuthTag()),
      };
    },
  }),

  // Needs `init` first, then `generateKeys` or `setPrivateKey`, before anything is read. A private
  // key can come out shorter than its curve's size: the bytes 00 0f ab leave as 0f ab, because
  // only whole zero bytes go.
  ECDH() {
    let keys: ECDH;
    return {
      init: (curve: string) => {
        keys = host.crypto.createECDH(curve);
      },
      generateKeys: () => out(keys.generateKeys()),
      // The package returns the scalar without its leading zeros.
      getPrivateKey: () =>
        out(
          stored(
            keys
              .getPrivateKey()
              .toString('hex')
              .replace(/^(00)+/, ''),
            'hex',
          ),
        ),
      setPrivateKey: (key: ArrayBuffer) => keys.setPrivateKey(stored(key)),
      getPublicKey: () => out(keys.getPublicKey()),
      computeSecret: (key: ArrayBuffer) => out(keys.computeSecret(stored(key))),
    };
  },

  KeyObjectHandle() {
    // `key` is there from the start, though undefined, because `answering` would give a function
    // for a missing name. The signing handles read it from this object.
    const handle = {
      key: undefined as KeyObject | undefined,
      init(type: number, key: ArrayBuffer) {
        const isPrivate = type === 2;
        // Malformed key data throws here; `init` doesn't report it by returning false.
        handle.key = isPrivate
          ? host.crypto.createPrivateKey({ key: stored(key), format: 'der', type: 'pkcs8' })
          : host.crypto.createPublicKey({ key: stored(key), format: 'der', type: 'spki' });
        return true;
      },
      getAsymmetricKeyType: () => handle.key?.asymmetricKeyType,
      keyDetail: () => ({ namedCurve: 'prime256v1' }),
    };
    return handle;
  },

  SignHandle() {
    let sign: Sign;
    return {
      init: (algorithm: string) => {
        sign = host.crypto.createSign(algorithm);
      },
      update: (data: ArrayBuffer) => void sign.update(stored(data)),
      // Takes the key out of the object that `KeyObjectHandle` made. Padding and salt length
      // matter only to RSA, so they are ignored.
      sign: ({ key }: { key: KeyObject }, _padding: number, _salt: number, encoding: number) =>
        out(sign.sign(signKey(key, encoding))),
    };
  },

  VerifyHandle() {
    let verify: Verify;
    return {
      init: (algorithm: string) => {
        verify = host.crypto.createVerify(algorithm);
      },
      update: (data: ArrayBuffer) => void verify.update(stored(data)),
      // The encoding must be the one used for signing, or a good signature counts as wrong.
      verify: (
        { key }: { key: KeyObject },
        signature: ArrayBuffer,
        _padding: number,
        _salt: number,
        encoding: number,
      ) => verify.verify(signKey(key, encoding), stored(signature)),
    };
  },
};
