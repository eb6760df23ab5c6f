import { p256 } from '@noble/curves/nist.js';
import type { Crypto, RawKeyPair } from './types';

// The browser's types ask for memory that no other thread shares; the app never shares any.
type Bytes = Uint8Array<ArrayBuffer>;
const own = (bytes: Uint8Array) => bytes as Bytes;

const CURVE = { namedCurve: 'P-256' };
const subtle = globalThis.crypto.subtle;
const result = async (answer: Promise<ArrayBuffer>) => new Uint8Array(await answer);

const secretKey = (name: 'HKDF' | 'PBKDF2', secret: Uint8Array) =>
  subtle.importKey('raw', own(secret), name, false, ['deriveBits']);

const cipherKey = (key: Uint8Array, use: KeyUsage) => subtle.importKey('raw', own(key), 'AES-GCM', false, [use]);

const cipher = (nonce: Uint8Array, also: Uint8Array | undefined): AesGcmParams => ({
  name: 'AES-GCM',
  iv: own(nonce),
  ...(also && { additionalData: own(also) }),
});

const toUrlBase64 = (bytes: Uint8Array) =>
  btoa(String.fromCharCode(...bytes))
    .replace(/\+/g, '-')
    .replace(/\//g, '_')
    .replace(/=/g, '');

const fromUrlBase64 = (text: string) =>
  Uint8Array.from(atob(text.replace(/-/g, '+').replace(/_/g, '/')), (char) => char.charCodeAt(0));

/** The browser takes a private key only together with its public point, which costs more than all the rest to find. */
const publicPoints = new Map<string, Uint8Array>();
const POINTS_KEPT = 100;

function publicPointOf(priv: Uint8Array, name: string): Uint8Array {
  let point = publicPoints.get(name);
  if (!point) {
    point = p256.getPublicKey(priv, false);
    remember(name, point);
  }
  return point;
}

function remember(name: string, point: Uint8Array) {
  for (const oldest of publicPoints.keys()) {
    if (publicPoints.size < POINTS_KEPT) break;
    publicPoints.delete(oldest);
  }
  publicPoints.set(name, point);
}

function privateKey(priv: Uint8Array, algorithm: 'ECDH' | 'ECDSA', use: KeyUsage): Promise<CryptoKey> {
  const d = toUrlBase64(priv);
  const point = publicPointOf(priv, d);
  const jwk = {
    kty: 'EC',
    crv: 'P-256',
    d,
    x: toUrlBase64(point.subarray(1, 33)),
    y: toUrlBase64(point.subarray(33)),
  };
  return subtle.importKey('jwk', jwk, { name: algorithm, ...CURVE }, false, [use]);
}

const publicKey = (pub: Uint8Array, algorithm: 'ECDH' | 'ECDSA', uses: KeyUsage[]) =>
  subtle.importKey('raw', own(pub), { name: algorithm, ...CURVE }, false, uses);

export const crypt: Crypto = {
  randomBytes(length) {
    const bytes = new Uint8Array(length);
    // The browser fills at most this much at once.
    for (let at = 0; at < length; at += 65_536) globalThis.crypto.getRandomValues(bytes.subarray(at, at + 65_536));
    return bytes;
  },

  sha256: (data) => result(subtle.digest('SHA-256', own(data))),

  async hkdf(secret, salt, info, length) {
    const how = { name: 'HKDF', hash: 'SHA-256', salt: own(salt), info: own(info) };
    return result(subtle.deriveBits(how, await secretKey('HKDF', secret), length * 8));
  },

  async pbkdf2(password, salt, rounds, length) {
    const how = { name: 'PBKDF2', hash: 'SHA-256', salt: own(salt), iterations: rounds };
    return result(subtle.deriveBits(how, await secretKey('PBKDF2', password), length * 8));
  },

  async seal(key, nonce, plain, also) {
    return result(subtle.encrypt(cipher(nonce, also), await cipherKey(key, 'encrypt'), own(plain)));
  },

  async open(key, nonce, locked, also) {
    return result(subtle.decrypt(cipher(nonce, also), await cipherKey(key, 'decrypt'), own(locked)));
  },

  async newKeyPair(): Promise<RawKeyPair> {
    const pair = await subtle.generateKey({ name: 'ECDH', ...CURVE }, true, ['deriveBits']);
    const [jwk, pub] = await Promise.all([
      subtle.exportKey('jwk', pair.privateKey),
      result(subtle.exportKey('raw', pair.publicKey)),
    ]);
    remember(jwk.d!, pub);
    return { priv: fromUrlBase64(jwk.d!), pub };
  },

  async agree(priv, pub) {
    const [mine, theirs] = await Promise.all([privateKey(priv, 'ECDH', 'deriveBits'), publicKey(pub, 'ECDH', [])]);
    return result(subtle.deriveBits({ name: 'ECDH', public: theirs }, mine, 256));
  },

  async sign(priv, data) {
    const key = await privateKey(priv, 'ECDSA', 'sign');
    return result(subtle.sign({ name: 'ECDSA', hash: 'SHA-256' }, key, own(data)));
  },

  async verify(pub, signature, data) {
    const key = await publicKey(pub, 'ECDSA', ['verify']);
    return subtle.verify({ name: 'ECDSA', hash: 'SHA-256' }, key, own(signature), own(data));
  },
};
