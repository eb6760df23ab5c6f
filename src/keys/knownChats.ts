/**
 * What this device remembers of each chat, so that the backend can't claim something else later: who the other person in a
 * chat of two is, and that the chat is encrypted.
 */
import { logFailure } from '@/foundation/errors';
import { reportChange } from './keyChanges';
import { changesStored, hashOf, knownItem, readKnown, runInOrder, writeKnown } from './knownItems';
import { isKnownGroup } from './newReaders';

interface ChatFacts {
  /** The other person in a chat of two. */
  partner?: string;
  /** The app has told the user that the chat is encrypted for its members alone. */
  isLocked?: true;
}

const chatsItem = (me: string) => knownItem(me, 'chats');

/** What was noted last, by account and chat, so that most calls of `noteChat` write nothing. */
const noted = new Map<string, ChatFacts>();
/** The stored facts, as far as they were read. */
const stored = new Map<string, ChatFacts>();
const nameOf = (me: string, chatId: string) => `${me}|${chatId}`;

async function storeFacts(me: string, chats: ReadonlySet<string>): Promise<void> {
  const known = await readKnown<ChatFacts>(chatsItem(me));
  const news: Record<string, ChatFacts> = {};
  const strangers: { user_id: string }[] = [];
  for (const chatId of chats) {
    const [name, hash] = [nameOf(me, chatId), await hashOf(chatId)];
    const [before, { partner: named, isLocked }] = [known[hash], noted.get(name)!];
    // After one false answer, a group would otherwise stay closed to all its other members.
    const partner = named && !before?.partner && (await isKnownGroup(me, hash)) ? undefined : named;
    if (!partner) noted.set(name, { isLocked });
    if (partner && before?.partner && before.partner !== partner) strangers.push({ user_id: partner });
    const facts = { ...(partner && { partner }), ...(isLocked && { isLocked }), ...before };
    stored.set(name, facts);
    if (Object.keys(facts).length !== Object.keys(before ?? {}).length) news[hash] = facts;
  }
  await reportChange(me, strangers);
  if (Object.keys(news).length) await writeKnown(chatsItem(me), { ...known, ...news });
}

const waiting = new Map<string, Set<string>>();

/**
 * Remembers these facts, in the background. A chat of two stays with its first person. Naming somebody else, perhaps of the
 * same name, is reported like a changed key.
 */
export function noteChat(me: string, chatId: string, facts: ChatFacts): void {
  const name = nameOf(me, chatId);
  const before = noted.get(name);
  const next = { ...before, ...facts };
  if (before?.partner === next.partner && before?.isLocked === next.isLocked) return;
  noted.set(name, next);
  const chats = waiting.get(me);
  if (chats) return void chats.add(chatId);
  waiting.set(me, new Set([chatId]));
  setTimeout(() => {
    const found = waiting.get(me)!;
    waiting.delete(me);
    runInOrder(() => storeFacts(me, found)).catch((error) => logFailure('Comparing the people of chats', error));
  });
}

/** What this device has ever noted of a chat. */
export async function knownChat(me: string, chatId: string): Promise<ChatFacts> {
  const name = nameOf(me, chatId);
  if (!stored.has(name)) {
    await changesStored();
    const facts = (await readKnown<ChatFacts>(chatsItem(me)))[await hashOf(chatId)];
    if (!stored.has(name)) stored.set(name, facts ?? {});
  }
  return { ...noted.get(name), ...stored.get(name) };
}
