/**
 * The key ring of the account that uses the app: one in memory, one per account in the secure store. Its private keys are
 * all that opens what was locked for the account, so a pair that was kept once is never dropped.
 */

import { RuzuCall } from '@/foundation/phone/companion';
import { activeUid } from '@/foundation/stores/account';
import { toBase64, toHex } from '@/foundation/text/bytes';
import { crypt } from '@/platform/crypto';
import { secureItems } from '@/platform/secureItems';

export interface KeyPair {
  /** Names the pair: the first 16 hexadecimal digits of the public key's SHA-256. */
  kid: string;
  /** Both halves in base64. */
  priv: string;
  pub: string;
  created: number;
}

export interface KeyRing {
  userId: string;
  /** The pair in use for locking. */
  current: string;
  /** Every pair that the account is known to have used. */
  keys: KeyPair[];
}

export class StoreReadError extends Error {
  override name = 'StoreReadError';
  constructor(cause: unknown) {
    super('secure storage could not be read', { cause });
  }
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

/** The pairs of both, those of `first` in front and its choice of the current one in force. */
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
 * Tells later whether the account's sign-in, as it is now, is over. What was begun in it must then neither change what is
 * in memory nor be sent: the backend would take it for the next account's.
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

/** Null when none is kept, or none that is worth anything. */
export function readRing(userId: string): KeyRing | null {
  let text: string | null;
  try {
    text = secureItems.get(itemOf(userId));
  } catch (error) {
    throw new StoreReadError(error);
  }
  return text ? parseRing(text, userId) : null;
}

export function holdRing(next: KeyRing): void {
  ring = next;
  RuzuCall.setE2EKeys(next.userId, JSON.stringify(Object.fromEntries(next.keys.map(({ kid, priv }) => [kid, priv]))));
}

/**
 * Ends when the ring can no longer get lost; only then may its public key be published or another copy of it be deleted.
 * Pairs that are in the store already stay in it: another tab of the browser may have put them there.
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

/** Makes the account's stored ring the one in memory; false when there is none. Never makes a key. */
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

/** Half of what somebody must see to lock something for me. */
export function myPublicKey(): Pick<KeyPair, 'kid' | 'pub'> | null {
  if (!ring) return null;
  const { kid, pub } = currentKey(ring);
  return { kid, pub };
}
