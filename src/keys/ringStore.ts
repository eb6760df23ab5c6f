/**
 * The encryption keys of the active account, in memory, and of each account, in the secure store. Only its private keys
 * can decrypt an account's messages, so old key pairs stay in the ring.
 */

import { RuzuCall } from '@/foundation/phone/companion';
import { activeUid } from '@/foundation/stores/account';
import { toBase64, toHex } from '@/foundation/text/bytes';
import { crypt } from '@/platform/crypto';
import { secureItems } from '@/platform/secureItems';

export interface KeyPair {
  /** Key id: the first 16 hex digits of the public key's SHA-256. */
  kid: string;
  /** Private and public key, in base64. */
  priv: string;
  pub: string;
  created: number;
}

export interface KeyRing {
  userId: string;
  /** Id of the key pair that encrypts new messages. */
  current: string;
  /** All known key pairs of the account. Old ones still decrypt old messages. */
  keys: KeyPair[];
}

export const kidOf = async (pub: Uint8Array) => toHex((await crypt.sha256(pub)).subarray(0, 8));

async function pairOf(priv: Uint8Array, pub: Uint8Array): Promise<KeyPair> {
  return { kid: await kidOf(pub), priv: toBase64(priv), pub: toBase64(pub), created: Date.now() };
}

export async function newKeyPair(): Promise<KeyPair> {
  const { priv, pub } = await crypt.newKeyPair();
  return pairOf(priv, pub);
}

export const pairFromPriv = async (priv: Uint8Array): Promise<KeyPair> => pairOf(priv, await crypt.publicKeyOf(priv));

export const currentKey = ({ current, keys }: KeyRing): KeyPair =>
  keys.find((pair) => pair.kid === current) ?? keys[keys.length - 1]!;

export const isRingOf = (userId: string, value: unknown): value is KeyRing => {
  const ring = value as Partial<KeyRing> | null;
  return !!userId && ring?.userId === userId && Array.isArray(ring.keys) && ring.keys.length > 0;
};

export function parseRing(text: string, userId: string): KeyRing | null {
  try {
    const value: unknown = JSON.parse(text);
    return isRingOf(userId, value) ? value : null;
  } catch {
    return null;
  }
}

/** All key pairs of both rings, those of `first` in front. The current pair of `first` stays current. */
export function mergeRings(first: KeyRing, second: KeyRing | null): KeyRing {
  const kids = new Set(first.keys.map((pair) => pair.kid));
  const others = second?.keys.filter((pair) => !kids.has(pair.kid)) ?? [];
  const keys = [...first.keys, ...others];
  return { ...first, keys, current: currentKey({ ...first, keys }).kid };
}

let ring: KeyRing | null = null;
let signIn = new AbortController();

export const myRing = (): KeyRing | null => ring;

/**
 * `isOver` tells whether the account has signed out since this call. Work that began before must then neither change
 * the keys in memory nor send requests, which the backend would count for the next account.
 */
export function watchSignIn(userId: string): { signal: AbortSignal; isOver: () => boolean } {
  const { signal } = signIn;
  const isOther = () => activeUid() !== null && activeUid() !== userId;
  return { signal, isOver: () => signal.aborted || isOther() };
}

export function endSignIn(): void {
  signIn.abort();
  signIn = new AbortController();
  ring = null;
}

const itemOf = (userId: string) => `ruzuvavi.e2e.${userId}`;

/** Null when no valid ring is stored. */
export function readRing(userId: string): KeyRing | null {
  let text: string | null;
  try {
    text = secureItems.get(itemOf(userId));
  } catch (error) {
    throw new Error('secure storage could not be read', { cause: error });
  }
  return text ? parseRing(text, userId) : null;
}

export function holdRing(next: KeyRing): void {
  ring = next;
  RuzuCall.setE2EKeys(next.userId, JSON.stringify(Object.fromEntries(next.keys.map(({ kid, priv }) => [kid, priv]))));
}

/**
 * Resolves once the ring is safely stored. Only then may its public key be published or another copy be deleted. Pairs
 * that are already stored are merged in, because another browser tab may have added them.
 */
export async function keepRing(next: KeyRing): Promise<KeyRing> {
  const { isOver } = watchSignIn(next.userId);
  const whole = mergeRings(next, readRing(next.userId));
  await secureItems.keep(itemOf(next.userId), JSON.stringify(whole));
  if (isOver()) throw new Error('signed out');
  holdRing(whole);
  return whole;
}

export const dropStoredRing = (userId: string): void => secureItems.remove(itemOf(userId));

/** Loads the account's stored ring into memory. False when there is none; never creates keys. */
export async function loadKeys(userId: string): Promise<boolean> {
  if (!userId) return false;
  if (ring?.userId === userId) return true;
  try {
    const stored = readRing(userId);
    if (stored) holdRing(stored);
    return stored !== null;
  } catch {
    return false;
  }
}

/** Null while no key ring is loaded. */
export function myPublicKey(): Pick<KeyPair, 'kid' | 'pub'> | null {
  if (!ring) return null;
  const { kid, pub } = currentKey(ring);
  return { kid, pub };
}
