/*
 * Implements `Crypto` with the Node-style functions of react-native-quick-crypto. Results leave as
 * plain Uint8Arrays, and callbacks become promises. Keys come in as raw bytes: key agreement takes
 * them directly, while signing and verifying first put a DER header in front. Nothing is kept
 * between calls.
 */
import {
  Buffer,
  createCipheriv,
  createDecipheriv,
  createECDH,
  createHash,
  createSign,
  createVerify,
  hkdf,
  pbkdf2,
  randomBytes,
} from 'react-native-quick-crypto';
import type { Crypto } from './types';

const CURVE = 'prime256v1';
/**
 * Length in bytes of the authentication tag at the end of sealed data.
 */
const TAG = 16;

// DER headers in front of the private scalar (PKCS #8) and the public point (SPKI) of a P-256 key.
const PKCS8_HEAD = '3041020100301306072a8648ce3d020106082a8648ce3d030107042730250201010420';
const SPKI_HEAD = '3059301306072a8648ce3d020106082a8648ce3d030107034200';

/** The library's Buffer has a different `slice`, so callers get a plain Uint8Array over the same memory. */
const plainBytes = (bytes: Buffer) => new Uint8Array(bytes.buffer, bytes.byteOffset, bytes.byteLength);

/**
 * The headers contain fixed lengths, so they fit only a scalar of exactly 32 bytes or a point of
 * 65.
 */
const encodedKey = (head: string, key: Uint8Array) => Buffer.concat([Buffer.from(head, 'hex'), Buffer.from(key)]);

function derived(run: (done: (error: Error | null, key?: Buffer) => void) => void): Promise<Uint8Array> {
  return new Promise((resolve, reject) => {
    // A callback with neither key nor error still rejects, so the promise can't stay open.
    run((error, key) => (key ? resolve(plainBytes(key)) : reject(error ?? new Error('No key was derived'))));
  });
}

/**
 * Setting the private key also computes the public point, which `publicKeyOf` reads.
 */
function holding(priv: Uint8Array) {
  const own = createECDH(CURVE);
  own.setPrivateKey(Buffer.from(priv));
  return own;
}

export const crypt: Crypto = {
  randomBytes: (length) => plainBytes(randomBytes(length)),

  sha256: async (data) => plainBytes(createHash('sha256').update(data).digest()),

  hkdf: (secret, salt, info, length) => derived((done) => hkdf('sha256', secret, salt, info, length, done)),

  pbkdf2: (password, salt, rounds, length) => derived((done) => pbkdf2(password, salt, rounds, length, 'sha256', done)),

  // There is nothing to prepare here, so `seal` and `open` may treat each key as raw bytes.
  prepareKey: async (key) => key,

  async seal(key, nonce, plain, additionalData) {
    const cipher = createCipheriv('aes-256-gcm', key as Uint8Array, nonce);
    if (additionalData) cipher.setAAD(Buffer.from(additionalData));
    // The order counts: the tag exists only after `final`.
    return plainBytes(Buffer.concat([cipher.update(Buffer.from(plain)), cipher.final(), cipher.getAuthTag()]));
  },

  async open(key, nonce, sealed, additionalData) {
    // With 10 bytes the start of the tag would be 10 - 16 = -6, and `subarray` would count that
    // from the end.
    if (sealed.length < TAG) throw new Error('The sealed data are too short');
    const decipher = createDecipheriv('aes-256-gcm', key as Uint8Array, nonce);
    decipher.setAuthTag(Buffer.from(sealed.subarray(sealed.length - TAG)));
    if (additionalData) decipher.setAAD(Buffer.from(additionalData));
    const plain = decipher.update(Buffer.from(sealed.subarray(0, sealed.length - TAG)));
    // `final` checks the tag and throws if it doesn't match, so unverified text never reaches the
    // caller.
    return plainBytes(Buffer.concat([plain, decipher.final()]));
  },

  async newKeyPair() {
    const pair = createECDH(CURVE);
    const pub = plainBytes(pair.generateKeys());
    // The library drops the scalar's leading zeros.
    const scalar = plainBytes(pair.getPrivateKey());
    const priv = new Uint8Array(32);
    // Aligns the scalar to the right: 31 bytes start at index 1, behind one zero.
    priv.set(scalar, 32 - scalar.length);
    return { priv, pub };
  },

  publicKeyOf: async (priv) => plainBytes(holding(priv).getPublicKey() as Buffer),

  agree: async (own, theirs) => plainBytes(holding(own.priv).computeSecret(Buffer.from(theirs))),

  async sign(priv, data) {
    // This encoding gives two 32-byte numbers as the browser does, instead of DER with its varying
    // length.
    const key = { key: encodedKey(PKCS8_HEAD, priv), format: 'der', type: 'pkcs8', dsaEncoding: 'ieee-p1363' } as const;
    return plainBytes(createSign('sha256').update(data).sign(key));
  },

  async verify(pub, signature, data) {
    if (signature.length !== 64) return false;
    const key = { key: encodedKey(SPKI_HEAD, pub), format: 'der', type: 'spki', dsaEncoding: 'ieee-p1363' } as const;
    return createVerify('sha256').update(data).verify(key, signature);
  },
};
