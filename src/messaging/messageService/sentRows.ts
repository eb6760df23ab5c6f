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

/** Completes a row of which the live feed sent only some columns. Null when this device didn't send it recently. */
export function wholeRow(told: Message): Message | null {
  const sent = rows.get(told.id);
  rows.delete(told.id);
  return sent ? { ...sent, ...told } : null;
}
