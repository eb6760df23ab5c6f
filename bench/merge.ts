/** Cost of a long chat: merging a page of messages and searching the local index. */
import { holdRing } from '@/keys/ringStore';
import { mergeMessages } from '@/messaging/mergeMessages';
import { flushIndex, indexMessages, searchLocal } from '@/messaging/searchIndex';
import type { Message } from '@/messaging/types';
import { medianTime, type Row } from './rows';

const HELD = 10_000;
const PAGE = 50;
const TEXTS = 20_000;
const CHATS = 20;

/**
 * The words of the search below, "retrouve" and "chez", have the indexes 9 and 10 in this list of
 * 20.
 */
const WORDS =
  'demain le marché ferme à midi et on se retrouve chez toi pour manger du poisson braisé avec la famille'.split(' ');

/**
 * Messages depend only on their arguments, so every run measures the same data. Message 0 takes
 * the words 0, 1, 4, 9, 16 and so on. Bodies repeat after 20 messages, because 20 * 7 is a
 * multiple of the 20 words.
 */
const message = (i: number, conv: string): Message => ({
  id: `${conv}-${i}`,
  conversation_id: conv,
  sender_id: `user${i % 7}`,
  created_at: new Date(Date.UTC(2025, 0, 1) + i * 60_000).toISOString(),
  kind: 'text',
  body: Array.from({ length: 12 }, (_, word) => WORDS[(i * 7 + word * word) % WORDS.length]).join(' '),
  edited_at: null,
  deleted_at: null,
  expires_at: null,
  meta: {},
  mentions: [],
});

export default async function bench(): Promise<Row[]> {
  // Reversed to put the newest first: the first `PAGE` entries are the new page, and the 10,000
  // after them are the held chat.
  const chat = Array.from({ length: HELD + PAGE }, (_, i) => message(i, 'long')).reverse();
  const serverKnown = new Set<string>();
  // A fixed `now` keeps the result independent of the day on which the benchmark runs.
  const take = (held: Message[], page: Message[]) =>
    mergeMessages(held, page, { fromServer: true, serverKnown, now: Date.UTC(2026) });
  const held = take([], chat.slice(PAGE));
  // Clones have the same content but are different objects, like a page that is fetched again, so
  // comparing references can't recognise them.
  const again = structuredClone(held.slice(HELD / 2, HELD / 2 + PAGE));
  // The merged list is dropped and each run is handed `held` again, so the runs don't build on
  // each other's results.
  const newest = await medianTime(200, () => void take(held, chat.slice(0, PAGE)));
  const known = await medianTime(200, () => take(held, again));

  // The ring is set before the first call to the index. `current` has to match the `kid` of a key
  // in it.
  holdRing({ userId: 'bench', current: 'bench', keys: [{ kid: 'bench', priv: '', pub: '', created: 0 }] });
  // Chat and body both depend on `i % 20`, so the 1,000 texts of a chat share one body. Both
  // searched words occur only in chat7 and chat15, which makes 2,000 texts.
  const texts = Array.from({ length: TEXTS }, (_, i) => message(i, `chat${i % CHATS}`));
  // Runs once, because a second run would meet texts that are already indexed. Returning the
  // promise of `flushIndex` makes its work part of the time.
  const indexing = await medianTime(1, () => {
    indexMessages(texts);
    return flushIndex();
  });
  const searching = await medianTime(9, () => searchLocal('retrouve chez'));

  const ms = (name: string, value: number) => ({ name, value, unit: 'ms' });
  return [
    ms(`merge ${PAGE} new messages into ${HELD}`, newest),
    ms(`merge ${PAGE} known messages into ${HELD}`, known),
    ms(`index ${TEXTS} texts in ${CHATS} chats`, indexing),
    ms(`search ${TEXTS} texts`, searching),
  ];
}
