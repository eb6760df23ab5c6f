/** Locks what people write for those it is meant for, and opens what others locked for them. */
import { LABELS } from '@/foundation/text/labels';
import { inSlices } from '@/foundation/timing/slices';
import {
  isLocked,
  messageContext,
  type OwnEnvelope,
  openContent,
  openMessage,
  readEnvelope,
  sealContent,
  writeEnvelope,
} from './envelopeFormat';
import { hadKeys } from './keyChanges';
import { bodyName, type Content, openedBody, rememberBody } from './openedBodies';
import { unwrap, wrapFor } from './pairKeys';
import { currentKeys, ensureKeys, knownKey, memberKeys, type PublishedKey } from './publicKeys';
import { publish } from './publishing';
import { currentKey, type KeyRing, myRing } from './ringStore';
import { marketSupportKey, SUPPORT } from './supportKey';

export { isLocked } from './envelopeFormat';
export type { Content } from './openedBodies';

/** What the functions here need of a message; all else comes back as it was. */
export interface LockedRow {
  id: string;
  conversation_id: string;
  sender_id: string;
  body: string;
  edited_at?: string | null;
  meta?: unknown;
  e2e?: 'ok' | 'fail';
}

async function lockFor(ring: KeyRing, content: object, context: string, readers: readonly PublishedKey[]) {
  const mine = currentKey(ring);
  const { key, ...sealed } = await sealContent(content, context);
  return writeEnvelope(mine.kid, sealed, await wrapFor(key, mine, readers));
}

/** The members' keys, with my own as it is now. */
async function readersOf(chatId: string, ring: KeyRing): Promise<PublishedKey[]> {
  const { kid } = currentKey(ring);
  const mine = (rows: PublishedKey[]) => rows.find((row) => row.user_id === ring.userId)?.kid;
  let rows = await memberKeys(chatId);
  if (mine(rows) !== kid) rows = await memberKeys(chatId, true);
  if (mine(rows) !== '') return rows;
  // Publishing failed when the key was made. Nobody's fault is a reason to write in the clear.
  await publish(ring);
  return memberKeys(chatId, true);
}

/**
 * Null when not everybody in the chat could read the message, in a chat with a shop the marketplace team included. Rejects
 * when that can't be told now, and when the backend withholds a key that this device has seen.
 */
export async function lockMessage(chatId: string, content: Content, isBusiness = false): Promise<string | null> {
  const ring = myRing();
  if (!ring) return null;
  const support = isBusiness ? await marketSupportKey() : null;
  if (isBusiness && !support) return null;
  const readers = await readersOf(chatId, ring);
  const without = readers.filter((row) => !row.kid).map(({ user_id }) => user_id);
  if (await hadKeys(without)) throw new Error('A key that was known is missing');
  if (!readers.length || without.length) return null;
  const all = support ? [...readers, { user_id: SUPPORT, ...support }] : readers;
  return lockFor(ring, content, messageContext(chatId), all);
}

const senderOf = ({ s, wrap }: OwnEnvelope) => wrap?.[3] ?? s;

/** Both keys that an envelope names must be the sender's: whoever owned the other one could write in their name. */
function openKey(envelope: OwnEnvelope, reader: string, senderId: string) {
  const sender = senderOf(envelope);
  const isTheirs = knownKey(sender)?.userId === senderId && knownKey(envelope.s)?.userId === senderId;
  return envelope.wrap && isTheirs ? unwrap(envelope.wrap, reader, sender) : null;
}

interface Opening {
  name: string;
  envelope: OwnEnvelope | null;
  content?: Content | 'fail';
}

/** Reads the envelopes that were not opened before, and looks up who locked them. Null for what is not locked. */
async function readAll(messages: readonly LockedRow[], myId: string): Promise<(Opening | null)[]> {
  const senders = new Set<string>();
  const openings = await inSlices(messages, (message): Opening | null => {
    if (!isLocked(message.body)) return null;
    const name = bodyName(message);
    const content = openedBody(name);
    const envelope = content ? null : readEnvelope(message.body, myId);
    if (envelope) senders.add(envelope.s).add(senderOf(envelope));
    return { name, envelope, content };
  });
  await ensureKeys(senders);
  return openings;
}

/** Makes the opening of many messages one by one, as the chat list does it, cost a single request. */
export async function prepareUnlock(messages: readonly LockedRow[], myId: string): Promise<void> {
  await readAll(messages, myId);
}

async function open<M extends LockedRow>(message: M, { name, envelope }: Opening, myId: string): Promise<M> {
  let content: Content | 'fail' = 'fail';
  try {
    const key = envelope && (await openKey(envelope, myId, message.sender_id));
    if (key) content = await openMessage(envelope, key, message.conversation_id);
  } catch {}
  // Without the ring, or with a sender whose key could not be looked up, another try may open it.
  const isSettled = content !== 'fail' || !envelope || (myRing()?.userId === myId && knownKey(envelope.s));
  if (isSettled) rememberBody(name, content);
  return asOpened(message, content);
}

function asOpened<M extends LockedRow>(message: M, content: Content | 'fail'): M {
  if (content === 'fail') return { ...message, body: '', e2e: 'fail' };
  const { e2e: _, ...outer } = { ...(message.meta as object | null) } as Record<string, unknown>;
  return { ...message, body: content.b, meta: { ...outer, ...content.m }, e2e: 'ok' };
}

/** The same messages in the same order; each locked one opened, or without its text and marked as failed. */
export async function unlockMessages<M extends LockedRow>(messages: readonly M[], myId: string): Promise<M[]> {
  const openings = await readAll(messages, myId);
  return inSlices(messages, (message, at) => {
    const opening = openings[at];
    if (!opening) return message;
    return opening.content ? asOpened(message, opening.content) : open(message, opening, myId);
  });
}

/** The last message of a chat, for the chat list. Null when it does not open. */
export async function unlockPreviewInfo(
  chatId: string,
  senderId: string,
  body: string,
  myId: string,
): Promise<{ text: string; round: boolean } | null> {
  const id = `last-${chatId}-${body.length}-${body.slice(-12)}`;
  const message: LockedRow = { id, conversation_id: chatId, sender_id: senderId, body };
  const [opened] = await unlockMessages([message], myId);
  if (opened?.e2e !== 'ok') return null;
  return { text: opened.body, round: (opened.meta as Content['m']).round === true };
}

export const unlockPreview = async (...preview: Parameters<typeof unlockPreviewInfo>): Promise<string | null> =>
  (await unlockPreviewInfo(...preview))?.text ?? null;

/**
 * Locks something for chosen people and for me; those without a key are left out. `context` names what it is: one of the
 * words of the labels, the separator and an id.
 */
export async function lockForPeople(userIds: readonly string[], context: string, content: object) {
  const ring = myRing();
  if (!ring) return null;
  const readers = await currentKeys([...new Set([...userIds, ring.userId])]);
  return lockFor(ring, content, context, readers);
}

interface LockedText {
  text: string;
  senderId: string;
  context: string;
}

/**
 * What each of them says; null unless that person locked it, for me among others, under this very context. Who locked them all
 * is asked in one request.
 */
export async function unlockFromPeople(texts: readonly LockedText[]): Promise<(Record<string, unknown> | null)[]> {
  const ring = myRing();
  if (!ring) return texts.map(() => null);
  const envelopes = await inSlices(texts, ({ text }) => (isLocked(text) ? readEnvelope(text, ring.userId) : null));
  await ensureKeys(envelopes.flatMap((envelope) => (envelope ? [envelope.s, senderOf(envelope)] : [])));
  return inSlices(texts, async ({ senderId, context }, at) => {
    const envelope = envelopes[at];
    try {
      const key = envelope && (await openKey(envelope, ring.userId, senderId));
      return key ? await openContent(envelope, key, context) : null;
    } catch {
      return null;
    }
  });
}

export async function unlockFromPerson(
  text: string,
  senderId: string,
  context: string,
): Promise<Record<string, unknown> | null> {
  const [content = null] = await unlockFromPeople([{ text, senderId, context }]);
  return content;
}

/** The word and the id that name what is locked for people. */
export const contextOf = (word: 'status' | 'sticker' | 'stickerPack', id: string): string =>
  LABELS[word] + LABELS.separator + id;
