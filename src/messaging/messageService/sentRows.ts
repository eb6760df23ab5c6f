/**
 * The last messages that this device sent. They complete the rows of the live feed, which contain only the columns that
 * the backend fills.
 */
import type { Message } from '../types';

export type SentRow = Pick<Message, 'id' | 'body'> & Partial<Message>;

/** Total length of the kept texts. A broadcast sends hundreds of short ones, and one to a large group is long. */
const MAX_CHARS = 2_000_000;
const rows = new Map<string, SentRow>();
let chars = 0;

function forget(id: string): void {
  chars -= rows.get(id)?.body.length ?? 0;
  rows.delete(id);
}

export function keepSent(row: SentRow): void {
  forget(row.id);
  rows.set(row.id, row);
  chars += row.body.length;
  for (const id of rows.keys()) {
    if (chars <= MAX_CHARS) break;
    forget(id);
  }
}

/** Completes a row of which the live feed sent only some columns. Null when this device didn't send it recently. */
export function completeRow(received: Message): Message | null {
  const sent = rows.get(received.id);
  forget(received.id);
  return sent ? { ...sent, ...received } : null;
}
