/**
 * Loads this user's key of messages that come without any. In larger chats, the live feed sends all members the same
 * row, and everybody's keys would be a hundred times as long as the text.
 */
import { callProcedure } from '@/foundation/backend/procedure';
import { lacksKeys, withKey } from './envelopeFormat';
import { bodyCacheKey, cachedBody } from './openedBodies';

type Row = Parameters<typeof bodyCacheKey>[0];

const MOST_KEPT = 500;
/** Loaded and loading keys: the chat list, the open chat and notifications want the same one. */
const keys = new Map<string, Promise<string | undefined>>();

/** The account is part of the name, because another one on this device needs another key. */
const nameOf = (row: Row, myId: string) => `${myId}|${bodyCacheKey(row)}`;

function load(rows: readonly Row[], myId: string): void {
  const request = callProcedure<Record<string, string>>('message_keys', { mids: rows.map(({ id }) => id) });
  for (const row of rows) {
    const name = nameOf(row, myId);
    const key = request.then((found) => found[row.id]);
    keys.set(name, key);
    key.catch(() => keys.delete(name));
  }
  for (const oldest of keys.keys()) {
    if (keys.size <= MOST_KEPT) break;
    keys.delete(oldest);
  }
}

/** Completes encrypted messages and keeps their order. Rejects when the keys can't be loaded. */
export async function withOwnKeys<M extends Row>(messages: readonly M[], myId: string): Promise<M[]> {
  const isWanted = (row: M) => lacksKeys(row.body) && !cachedBody(bodyCacheKey(row));
  const missing = messages.filter((row) => isWanted(row) && !keys.has(nameOf(row, myId)));
  if (missing.length) load(missing, myId);
  return Promise.all(
    messages.map(async (row) => {
      const key = isWanted(row) && (await keys.get(nameOf(row, myId)));
      return key ? { ...row, body: withKey(row.body, key) } : row;
    }),
  );
}
