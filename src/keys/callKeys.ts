/** The key of a call's sound and pictures, wrapped for each of its people. The backend hands it on without seeing it. */
import { callProcedure } from '@/foundation/backend/procedure';
import { fromBase64, toBase64 } from '@/foundation/text/bytes';
import { randomBytes } from '@/foundation/text/random';
import { hadKeys } from './keyChanges';
import { unwrap, type Wraps, wrapFor } from './pairKeys';
import { currentKeys, ensureKeys, memberKeys } from './publicKeys';
import { currentKey, loadKeys, myRing } from './ringStore';

export interface CallKeyEnvelope {
  v: 1;
  /** The key id of who began the call. Wraps that others added later name their own. */
  s: string;
  k: Wraps;
}

/**
 * Null when somebody in the chat has no key; the call then takes the one that the backend gives. Rejects when the keys cannot be
 * read, and when the backend withholds one that this device has seen: it could listen then.
 */
export async function newCallKey(chatId: string, myId: string): Promise<{ key: string; env: CallKeyEnvelope } | null> {
  if (!myRing()) await loadKeys(myId);
  const ring = myRing();
  if (!ring) return null;
  const members = await memberKeys(chatId);
  const without = members.filter((row) => !row.kid).map(({ user_id }) => user_id);
  if (await hadKeys(without)) throw new Error('A key that was known is missing');
  if (!members.length || without.length) return null;
  const mine = currentKey(ring);
  const key = randomBytes(32);
  return { key: toBase64(key), env: { v: 1, s: mine.kid, k: await wrapFor(key, mine, members) } };
}

/** Wraps the key of a running call for people who are invited to it. */
export async function callKeyFor(key: string, userIds: readonly string[]): Promise<Wraps | null> {
  const ring = myRing();
  if (!ring || !userIds.length) return null;
  const people = await currentKeys(userIds).catch(() => []);
  if (!people.length) return null;
  const mine = currentKey(ring);
  const wraps = Object.entries(await wrapFor(fromBase64(key), mine, people));
  return Object.fromEntries(wraps.map(([name, [kid, nonce, sealed]]) => [name, [kid, nonce, sealed, mine.kid]]));
}

export async function openCallKey({ s, k }: Partial<CallKeyEnvelope>, myId: string): Promise<string | null> {
  if (!k) return null;
  // The phone may ring for an account that is not the one in use.
  if (myRing()?.userId !== myId) await loadKeys(myId);
  const wrap = Object.hasOwn(k, myId) ? k[myId] : undefined;
  const sender = wrap?.[3] ?? s;
  if (!wrap || !sender) return null;
  await ensureKeys([sender]);
  const key = await unwrap(wrap, myId, sender);
  return key && toBase64(key);
}

/** Hands the wraps of those who are invited to the backend. What others have added there stays. */
export const addCallKeys = (cid: string, keys: Wraps): Promise<void> => callProcedure('add_call_keys', { cid, keys });
