/**
 * Remembers who could read each group, and reports everybody for whom this device has never encrypted anything there: the
 * backend could let somebody in without a word in the chat.
 */
import { useEffect, useState } from 'react';
import { logFailure } from '@/foundation/errors';
import { createListeners } from '@/foundation/stores/listeners';
import { changesStored, earliestNow, hashOf, knownItem, readKnown, runInOrder, writeKnown } from './knownItems';
import { myRing } from './ringStore';

export interface NewReader {
  id: string;
  name: string;
  /** When this device last saw the group without them, in ms. */
  since: number;
  /** Whether the chat has been searched for a line that says how they joined, and has none. */
  isUntold?: true;
  /** The user has cleared the chat meanwhile, maybe with that line. */
  isCleared?: true;
  /** In a community's announcements: they came as one of its groups says. */
  isFromGroup?: true;
}

/** The readers of a group, as this device stores them. */
interface KnownReaders {
  /** Hash of the whole list, which is compared first. */
  all: string;
  /** A hash for each person who could ever read the group. */
  people: string;
  /** In ms, to the hour. */
  at: number;
}

/** The live feed first brings the line that says how somebody joined. */
const TELL_AFTER_MS = 3000;
const NOTE_EVERY_MS = 3_600_000;
/** On a slow network, the list of readers may be this old when it arrives. Somebody who joined meanwhile isn't in it. */
const ANSWER_MS = 60_000;
/** 96 bits in hexadecimal digits. With fewer, the backend could make up an id with the hash of a known reader. */
const HASH_DIGITS = 24;

const newcomersItem = (me: string) => knownItem(me, 'newReaders');
const onNewcomers = createListeners<[]>();

interface Readers {
  /** Names by user id. */
  people: ReadonlyMap<string, string>;
  isPair: boolean;
}

const hashesIn = (people?: string) => new Set(people?.match(new RegExp(`.{${HASH_DIGITS}}`, 'g')));
const readerHash = async (chat: string, userId: string) => (await hashOf(chat + userId)).slice(0, HASH_DIGITS);

async function storeReaders(me: string, chatId: string, { people, isPair }: Readers): Promise<void> {
  const chat = await hashOf(chatId);
  const item = knownItem(me, `readers.${chat}`);
  const known = (await readKnown(item)) as Partial<KnownReaders>;
  // The other person in a chat of two is known already, unless the chat was a group before.
  if (isPair && !known.all) return;
  const all = await hashOf([...people.keys()].sort().join());
  const now = earliestNow() - ANSWER_MS;
  if (known.all === all) {
    if (Math.abs(now - known.at!) > NOTE_EVERY_MS) await writeKnown(item, { ...known, at: now });
    return;
  }
  const before = hashesIn(known.people);
  const hashes = await Promise.all(
    [...people].map(async ([id, name]) => ({ id, name, hash: await readerHash(chat, id) })),
  );
  const news = hashes.filter(({ hash }) => !before.has(hash));
  if (known.all && news.length) {
    const newcomers = await readKnown<NewReader[]>(newcomersItem(me));
    const found = news.map(({ id, name }): NewReader => ({ id, name, since: known.at! }));
    // Stored before the readers. In the other order, an app that ends in between would never report them.
    await writeKnown(newcomersItem(me), { ...newcomers, [chat]: [...(newcomers[chat] ?? []), ...found] });
    setTimeout(() => onNewcomers.emit(), TELL_AFTER_MS);
  }
  const next: KnownReaders = { all, people: [...before, ...news.map(({ hash }) => hash)].join(''), at: now };
  await writeKnown(item, next);
}

/** Compares the readers of a chat with those that it had before, in the background. */
export function noteReaders(chatId: string, people: Readers['people'], isPair: boolean): void {
  const me = myRing()?.userId;
  if (!me) return;
  runInOrder(() => storeReaders(me, chatId, { people, isPair })).catch((error) =>
    logFailure('Comparing readers', error),
  );
}

/** For a group that the user has just made: everybody else was let in by the backend. */
export const noteFirstReaders = (chatId: string, userIds: readonly string[]): void =>
  noteReaders(chatId, new Map([myRing()?.userId ?? '', ...userIds].map((id) => [id, ''])), false);

/** Whether this device has long known somebody in a group, or has seen there how they joined. */
export async function isKnownReader(chatId: string, userId: string): Promise<boolean> {
  const me = myRing()?.userId;
  if (!me) return false;
  await changesStored();
  const chat = await hashOf(chatId);
  const { people } = (await readKnown(knownItem(me, `readers.${chat}`))) as Partial<KnownReaders>;
  const { [chat]: newcomers = [] } = await readKnown<NewReader[]>(newcomersItem(me));
  return hashesIn(people).has(await readerHash(chat, userId)) && !newcomers.some(({ id }) => id === userId);
}

const NOBODY: readonly NewReader[] = [];

/** The readers of a chat whom `settleNewReaders` has not dropped yet. */
export function useNewReaders(chatId: string): readonly NewReader[] {
  const [found, setFound] = useState<{ chatId: string; people: readonly NewReader[] }>();
  useEffect(() => {
    let isCurrent = true;
    const look = async () => {
      const me = myRing()?.userId;
      const people = me && (await readKnown<NewReader[]>(newcomersItem(me)))[await hashOf(chatId)];
      if (isCurrent) setFound({ chatId, people: people || NOBODY });
    };
    const lookSafely = () => look().catch((error) => logFailure('Reading new readers', error));
    lookSafely();
    const stop = onNewcomers.add(lookSafely);
    return () => {
      isCurrent = false;
      stop();
    };
  }, [chatId]);
  return found?.chatId === chatId ? found.people : NOBODY;
}

/** Replaces each new reader of a chat by what `settle` returns. Null drops the reader. */
export async function settleNewReaders(chatId: string, settle: (reader: NewReader) => NewReader | null): Promise<void> {
  const me = myRing()?.userId;
  if (!me) return;
  await runInOrder(async () => {
    const chat = await hashOf(chatId);
    const { [chat]: people = [], ...others } = await readKnown<NewReader[]>(newcomersItem(me));
    const next = people.flatMap((reader) => settle(reader) ?? []);
    await writeKnown(newcomersItem(me), next.length ? { ...others, [chat]: next } : others);
  });
  onNewcomers.emit();
}
