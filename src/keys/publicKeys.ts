/** Other people's public keys: who owns which, and who in a chat can read what is locked. Owns what was asked lately. */

import { callProcedure, type ProcedureCall } from '@/foundation/backend/procedure';
import { fromBase64 } from '@/foundation/text/bytes';
import { inSlices } from '@/foundation/timing/slices';
import { hadKeys, noteKeys } from './keyChanges';
import { kidOf, myRing } from './ringStore';

/** As the backend serves it. A member who never published a key has an empty `kid`. */
export interface PublishedKey {
  user_id: string;
  kid: string;
  pub: string;
}

interface KnownKey {
  userId: string;
  pub: Uint8Array;
}

const MEMBERS_KEPT = 60_000;

const directory = new Map<string, KnownKey>();
export const knownKey = (kid: string): KnownKey | undefined => directory.get(kid);

/** Stores a public key under its fingerprint. A key that doesn't match its fingerprint was forged and is ignored. */
async function enter(row: PublishedKey): Promise<PublishedKey> {
  const { user_id: userId, kid, pub: text } = row;
  if (!kid || !text) return row;
  try {
    const pub = fromBase64(text);
    const known = directory.get(kid);
    const isSame = known?.pub.length === pub.length && known.pub.every((byte, at) => byte === pub[at]);
    if (!isSame && (await kidOf(pub)) !== kid) throw new Error('The name does not fit the key');
    directory.set(kid, { userId, pub });
    return row;
  } catch {
    // Whoever published this can't be written to; the others can.
    return { ...row, kid: '', pub: '' };
  }
}

async function ask(...call: ProcedureCall): Promise<PublishedKey[]> {
  const rows = (await callProcedure<PublishedKey[] | null>(...call)) ?? [];
  return inSlices(rows, enter);
}

const members = new Map<string, { at: number; rows: PublishedKey[] }>();
const asking = new Map<string, Promise<PublishedKey[]>>();

/** One row for each member of the chat. `force` asks again even if the answer is fresh. */
export function memberKeys(chatId: string, force = false): Promise<PublishedKey[]> {
  if (!force) {
    const known = members.get(chatId);
    if (known && Math.abs(Date.now() - known.at) < MEMBERS_KEPT) return Promise.resolve(known.rows);
    const running = asking.get(chatId);
    if (running) return running;
  }
  const request = ask('e2e_member_keys', { conv: chatId })
    .then((rows) => {
      noteKeys(rows);
      members.set(chatId, { at: Date.now(), rows });
      return rows;
    })
    .finally(() => {
      if (asking.get(chatId) === request) asking.delete(chatId);
    });
  asking.set(chatId, request);
  return request;
}

/** Drops pending requests that may hang after the network was lost, so that the next call asks again. */
export const forgetKeyRequests = (): void => asking.clear();
export const forgetMembers = (chatId: string): void => {
  members.delete(chatId);
};

/** The keys in force of those who have one. */
export async function currentKeys(userIds: readonly string[]): Promise<PublishedKey[]> {
  return userIds.length ? ask('e2e_current_keys', { users: userIds }) : [];
}

/** Names come with what others wrote. A crafted one would have the backend refuse the request for all. */
const NAME = /^\w{1,64}$/;

let batch: { kids: Set<string>; done: Promise<void> } | undefined;

/**
 * Looks up who owns these keys, as far as that is not known; a failed lookup is as good as none. Everybody who asks in the
 * same turn, such as the rows of a chat list, shares one request.
 */
export async function ensureKeys(kids: Iterable<string>): Promise<void> {
  const unknown = Array.from(kids).filter((kid) => NAME.test(kid) && !directory.has(kid));
  if (!unknown.length) return;
  if (!batch) {
    const own = new Set<string>();
    const lookup = async () => {
      await null;
      batch = undefined;
      await ask('e2e_keys_by_kid', { kids: [...own] }).catch(() => {});
    };
    batch = { kids: own, done: lookup() };
  }
  for (const kid of unknown) batch.kids.add(kid);
  await batch.done;
}

/** Whether every member can read what is locked; null when that cannot be told now. */
export async function canLockChat(chatId: string, force = false): Promise<boolean | null> {
  if (!myRing()) return null;
  try {
    const rows = await memberKeys(chatId, force);
    const without = rows.filter((row) => !row.kid);
    if (!without.length) return rows.length > 0;
    // A key that was there and is gone says nothing about the person, and nothing goes out in the clear for it.
    return (await hadKeys(without.map(({ user_id }) => user_id))) ? null : false;
  } catch {
    return null;
  }
}
