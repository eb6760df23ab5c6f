/**
 * What this device remembers of each chat, so that the backend can't claim something else later: who the other person in a
 * chat of two is, and that the chat is encrypted.
 */
import { logFailure } from '@/foundation/errors';
import { reportChange } from './keyChanges';
import { changesStored, hashOf, knownItem, readKnown, runInOrder, writeKnown } from './knownItems';

interface ChatFacts {
  /** The other person in a chat of two. */
  partner?: string;
  /** The app has told the user that the chat is encrypted for its members alone. */
  isLocked?: true;
}

const chatsItem = (me: string) => knownItem(me, 'chats');

/** Facts by account and chat, so that most calls of `noteChat` write nothing. */
const noted = new Map<string, ChatFacts>();
const nameOf = (me: string, chatId: string) => `${me}|${chatId}`;

async function storeFacts(me: string, chats: ReadonlySet<string>): Promise<void> {
  const known = await readKnown<ChatFacts>(chatsItem(me));
  const found = await Promise.all(
    [...chats].map(async (chatId) => [await hashOf(chatId), noted.get(nameOf(me, chatId))!] as const),
  );
  const isNews = ([hash, { partner, isLocked }]: (typeof found)[number]) =>
    (!!partner && known[hash]?.partner !== partner) || (!!isLocked && !known[hash]?.isLocked);
  const news = found.filter(isNews);
  if (!news.length) return;
  // Somebody else of the same name, perhaps, whose key no device has seen yet.
  const isSwapped = ([hash, { partner }]: (typeof found)[number]) => {
    const before = known[hash]?.partner;
    return !!partner && !!before && before !== partner;
  };
  await reportChange(
    me,
    news.filter(isSwapped).map(([, { partner }]) => ({ user_id: partner! })),
  );
  const merged = news.map(([hash, facts]) => [hash, { ...known[hash], ...facts }]);
  await writeKnown(chatsItem(me), { ...known, ...Object.fromEntries(merged) });
}

const waiting = new Map<string, Set<string>>();

/** Remembers these facts, in the background. Another partner than before is reported like a changed key. */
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

/** Chats whose stored facts are in `noted`. */
const read = new Set<string>();

/** What this device has ever noted of a chat. */
export async function knownChat(me: string, chatId: string): Promise<ChatFacts> {
  const name = nameOf(me, chatId);
  if (!read.has(name)) {
    await changesStored();
    const stored = (await readKnown<ChatFacts>(chatsItem(me)))[await hashOf(chatId)];
    noted.set(name, { ...stored, ...noted.get(name) });
    read.add(name);
  }
  return noted.get(name)!;
}
