/**
 * Decides who can read what is sent to a chat, and whether it is encrypted at all. Messages, edits, files and calls all ask
 * here, so that none of them believes the backend something that the others refuse.
 */
import { checkMissingKeys, WithheldKeyError } from './keyChanges';
import { knownChat, noteChat } from './knownChats';
import { memberKeys, type PublishedKey } from './publicKeys';
import { publish } from './publishing';
import { currentKey, type KeyRing, myRing } from './ringStore';
import { marketSupportKey, SUPPORT } from './supportKey';

/**
 * The members who have a key; null when nobody else has any. Somebody in a group who has no key yet is left out: otherwise
 * the backend could switch off the encryption of any group by naming one more member. Rejects when it withholds a key that
 * this device has seen before, and when a chat that was encrypted no longer would be.
 */
async function withKeys(chatId: string, me: string, members: readonly PublishedKey[]): Promise<PublishedKey[] | null> {
  const readers = members.filter(({ kid }) => kid);
  if (readers.length === members.length) return readers;
  await checkMissingKeys(members.flatMap(({ user_id, kid }) => (kid ? [] : [user_id])));
  if (readers.some(({ user_id }) => user_id !== me)) return readers;
  if ((await knownChat(me, chatId)).isLocked) throw new WithheldKeyError();
  return null;
}

/** The members' keys, once the backend knows the current key of this account. */
async function membersOf(chatId: string, ring: KeyRing): Promise<PublishedKey[]> {
  const { kid } = currentKey(ring);
  const isPublished = (rows: PublishedKey[]) => rows.some((row) => row.user_id === ring.userId && row.kid === kid);
  let rows = await memberKeys(chatId);
  if (!isPublished(rows)) rows = await memberKeys(chatId, true);
  if (isPublished(rows)) return rows;
  // An earlier request to publish this account's key failed. It is repeated here, so that the message needn't go
  // unencrypted.
  await publish(ring);
  return memberKeys(chatId, true);
}

/**
 * The keys for which everything sent to this chat must be encrypted. Null when it can only go out unencrypted, or when this
 * device has no keys. In a chat with a shop, the marketplace team is one of the readers. Rejects when the keys can't be
 * loaded, and when the backend withholds any.
 */
export async function readersOf(chatId: string, isBusiness = false): Promise<PublishedKey[] | null> {
  const ring = myRing();
  if (!ring) return null;
  // By calling a private chat a shop's, the backend would let the team read it.
  const hasTeam = isBusiness && !(await knownChat(ring.userId, chatId)).isLocked;
  const support = hasTeam ? await marketSupportKey() : null;
  if (hasTeam && !support) return null;
  const readers =
    (await withKeys(chatId, ring.userId, await membersOf(chatId, ring))) ??
    // A newcomer may have got a key since the last answer.
    (await withKeys(chatId, ring.userId, await memberKeys(chatId, true)));
  return readers && support ? [...readers, { user_id: SUPPORT, ...support }] : readers;
}

/**
 * Whether messages in this chat can be encrypted; null when that is unknown for now. "withheld": they must be, but the
 * backend names no key, so that nothing is sent.
 */
export async function encryptionOf(chatId: string, force = false): Promise<boolean | 'withheld' | null> {
  const me = myRing()?.userId;
  if (!me) return null;
  try {
    return (await withKeys(chatId, me, await memberKeys(chatId, force))) !== null;
  } catch (error) {
    return error instanceof WithheldKeyError ? 'withheld' : null;
  }
}

/** Like `encryptionOf`, for those who needn't say why it is unknown. */
export async function canLockChat(chatId: string, force = false): Promise<boolean | null> {
  const can = await encryptionOf(chatId, force);
  return can === 'withheld' ? null : can;
}

/**
 * Call it when the app tells the user that a chat is encrypted for its members alone. From then on, nothing is sent there
 * in another way.
 */
export function notePrivate(chatId: string): void {
  const me = myRing()?.userId;
  if (me) noteChat(me, chatId, { isLocked: true });
}

/** Whether `notePrivate` was ever called for this chat. */
export async function isKnownPrivate(chatId: string, me = myRing()?.userId): Promise<boolean> {
  return !!me && (await knownChat(me, chatId)).isLocked === true;
}
