/** The messages that this device stored last, as it did: the live feed then tells only what the backend made of them. */
import type { Message } from '../types';

export type SentRow = Pick<Message, 'id' | 'body'> & Partial<Message>;

const MAX_ROWS = 20;
const rows = new Map<string, SentRow>();

export function keepSent(row: SentRow): void {
  rows.delete(row.id);
  rows.set(row.id, row);
  for (const id of rows.keys()) if (rows.size > MAX_ROWS) rows.delete(id);
}

/** The whole row of which the feed told these columns; null when this device did not just send it. */
export function wholeRow(told: Message): Message | null {
  const sent = rows.get(told.id);
  rows.delete(told.id);
  return sent ? { ...sent, ...told } : null;
}
