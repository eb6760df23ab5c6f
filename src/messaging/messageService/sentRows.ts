/**
 * The last messages that this device sent. They complete the rows of the live feed, which contain only the columns that
 * the backend fills.
 */
import type { Message } from '../types';

export type SentRow = Pick<Message, 'id' | 'body'> & Partial<Message>;

const MAX_ROWS = 20;
const rows = new Map<string, SentRow>();

export function keepSent(row: SentRow): void {
  rows.delete(row.id);
  rows.set(row.id, row);
  for (const id of rows.keys()) if (rows.size > MAX_ROWS) rows.delete(id);
}

/** Completes a row of which the live feed sent only some columns. Null when this device didn't send it recently. */
export function completeRow(received: Message): Message | null {
  const sent = rows.get(received.id);
  rows.delete(received.id);
  return sent ? { ...sent, ...received } : null;
}
