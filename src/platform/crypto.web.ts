/*
 * Implements `Crypto` with the browser's Web Crypto, which works on imported key objects instead
 * of raw bytes. Most operations therefore import a key first and then wrap the resulting buffer in
 * a Uint8Array. Imported private P-256 keys stay in a small cache that `newKeyPair`, `agree` and
 * `sign` share. The curve library only fills a gap: it computes a public point from a private key.
 */
import type { Crypto, RawKeyPair } from './types';

// The browser's types exclude memory shared between threads, which this app never uses.
type Bytes = Uint8Array<ArrayBuffer>;
/**
 * Changes only the type and copies nothing.
 */
const own = (bytes: Uint8Array) => bytes as Bytes;

/** Loads the curve library on demand, because it is slow to load and seldom needed. */
const publicPoint = (priv: Uint8Array) =>
  (require('@noble/curves/nist.js') as typeof import('@noble/curves/nist.js')).p256.getPublicKey(priv, false);

const CURVE = { namedCurve: 'P-256' };
/**
 * Browsers offer `subtle` only on secure pages, such as those over HTTPS or from localhost.
 */
const subtle = globalThis.crypto.subtle;
const result = async (answer: Promise<ArrayBuffer>) => new Uint8Array(await answer);

/**
 * Web Crypto refuses to import these two kinds of key as extractable, hence `false`.
 */
const secretKey = (name: 'HKDF' | 'PBKDF2', secret: Uint8Array) =>
  subtle.importKey('raw', own(secret), name, false, ['deriveBits']);

const cipherKey = (key: Uint8Array, ...uses: KeyUsage[]) => subtle.importKey('raw', own(key), 'AES-GCM', false, uses);

/**
 * An empty array counts as given, but yields the same tag as no additional data.
 */
const cipher = (nonce: Uint8Array, additionalData: Uint8Array | undefined): AesGcmParams =>
  additionalData
    ? { name: 'AES-GCM', iv: own(nonce), additionalData: own(additionalData) }
    : { name: 'AES-GCM', iv: own(nonce) };

/**
 * Each byte becomes an argument of its own, so this suits short input only. 32 bytes give 43
 * characters once the padding is gone.
 */
const toUrlBase64 = (bytes: Uint8Array) =>
  btoa(String.fromCharCode(...bytes))
    .replace(/\+/g, '-')
    .replace(/\//g, '_')
    .replace(/=/g, '');

/**
 * `atob` accepts text without its padding.
 */
const fromUrlBase64 = (text: string) =>
  Uint8Array.from(atob(text.replace(/-/g, '+').replace(/_/g, '/')), (char) => char.charCodeAt(0));

type KeyUse = 'ECDH' | 'ECDSA';

/** Cache: importing a private key costs as much as using it. */
const privateKeys = new Map<string, Promise<CryptoKey>>();
const KEYS_KEPT = 100;

/**
 * A Map lists its keys in the order of insertion, so the oldest go first. With 100 keys held, one
 * is deleted before the new one enters. Using a key doesn't renew its place.
 */
function remember(name: string, key: Promise<CryptoKey>) {
  for (const oldest of privateKeys.keys()) {
    if (privateKeys.size < KEYS_KEPT) break;
    privateKeys.delete(oldest);
  }
  privateKeys.set(name, key);
}

/**
 * The browser imports a private key only together with its public point. Computing that point takes 0.2 s the first
 * time, so callers should pass `pub` where they know it.
 */
function privateKey(priv: Uint8Array, algorithm: KeyUse, use: KeyUsage, pub?: Uint8Array): Promise<CryptoKey> {
  const d = toUrlBase64(priv);
  // A browser key is bound to one algorithm, so the same scalar has separate entries for ECDH and
  // ECDSA.
  const known = privateKeys.get(algorithm + d);
  if (known) return known;
  const point = pub ?? publicPoint(priv);
  // Byte 0 of the point tells its format, bytes 1 to 32 are x and bytes 33 to 64 are y.
  const jwk = {
    kty: 'EC',
    crv: 'P-256',
    d,
    x: toUrlBase64(point.subarray(1, 33)),
    y: toUrlBase64(point.subarray(33)),
  };
  const key = subtle.importKey('jwk', jwk, { name: algorithm, ...CURVE }, false, [use]);
  // Stores the promise and not the finished key, so that calls arriving during the import share
  // it.
  remember(algorithm + d, key);
  return key;
}

const publicKey = (pub: Uint8Array, algorithm: KeyUse, uses: KeyUsage[]) =>
  subtle.importKey('raw', own(pub), { name: algorithm, ...CURVE }, false, uses);

export const crypt: Crypto = {
  // Fills the array piece by piece: 70,000 bytes take one call for 65,536 and one for the
  // remaining 4,464.
  randomBytes(length) {
    const bytes = new Uint8Array(length);
    // getRandomValues fills at most 65,536 bytes per call.
    for (let at = 0; at < length; at += 65_536) globalThis.crypto.getRandomValues(bytes.subarray(at, at + 65_536));
    return bytes;
  },

  sha256: (data) => result(subtle.digest('SHA-256', own(data))),

  async hkdf(secret, salt, info, length) {
    const how = { name: 'HKDF', hash: 'SHA-256', salt: own(salt), info: own(info) };
    // `deriveBits` counts in bits: 42 bytes are 336.
    return result(subtle.deriveBits(how, await secretKey('HKDF', secret), length * 8));
  },

  async pbkdf2(password, salt, rounds, length) {
    const how = { name: 'PBKDF2', hash: 'SHA-256', salt: own(salt), iterations: rounds };
    return result(subtle.deriveBits(how, await secretKey('PBKDF2', password), length * 8));
  },

  prepareKey: (key) => cipherKey(key, 'encrypt', 'decrypt'),

  async seal(key, nonce, plain, additionalData) {
    // A key from `prepareKey` is used as it is. Raw bytes are imported again on each call.
    const ready = key instanceof Uint8Array ? await cipherKey(key, 'encrypt') : key;
    // The browser appends the 16-byte tag to the ciphertext itself.
    return new Uint8Array(await subtle.encrypt(cipher(nonce, additionalData), ready, own(plain)));
  },

  async open(key, nonce, sealed, additionalData) {
    const ready = key instanceof Uint8Array ? await cipherKey(key, 'decrypt') : key;
    return new Uint8Array(await subtle.decrypt(cipher(nonce, additionalData), ready, own(sealed)));
  },

  async newKeyPair(): Promise<RawKeyPair> {
    // The key must be extractable, because its scalar is exported next.
    const pair = await subtle.generateKey({ name: 'ECDH', ...CURVE }, true, ['deriveBits']);
    const [jwk, pub] = await Promise.all([
      subtle.exportKey('jwk', pair.privateKey),
      result(subtle.exportKey('raw', pair.publicKey)),
    ]);
    // Uses the same name that `privateKey` builds, so the first `agree` with this pair needs no
    // import.
    remember(`ECDH${jwk.d}`, Promise.resolve(pair.privateKey));
    return { priv: fromUrlBase64(jwk.d!), pub };
  },

  publicKeyOf: async (priv) => publicPoint(priv),

  async agree({ priv, pub }, theirPub) {
    // Passing `pub` avoids computing the point. The other side's key gets no uses, as Web Crypto
    // demands for public ECDH keys.
    const keys = [privateKey(priv, 'ECDH', 'deriveBits', pub), publicKey(theirPub, 'ECDH', [])] as const;
    const [mine, theirs] = await Promise.all(keys);
    return result(subtle.deriveBits({ name: 'ECDH', public: theirs }, mine, 256));
  },

  async sign(priv, data) {
    // The public point isn't known here, so the first signature with a key has to compute it.
    const key = await privateKey(priv, 'ECDSA', 'sign');
    return result(subtle.sign({ name: 'ECDSA', hash: 'SHA-256' }, key, own(data)));
  },

  async verify(pub, signature, data) {
    const key = await publicKey(pub, 'ECDSA', ['verify']);
    return subtle.verify({ name: 'ECDSA', hash: 'SHA-256' }, key, own(signature), own(data));
  },
};
