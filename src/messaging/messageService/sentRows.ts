/** The texts that this device has just sent, with the keys of all readers. */
import type { Message } from '../types';

export type SentRow = Pick<Message, 'id' | 'body'> & Partial<Message>;

/** Total length of the kept texts. A broadcast sends hundreds of short ones, and one to a large group is long. */
const MAX_CHARS = 2_000_000;
const bodies = new Map<string, string>();
let chars = 0;

function forget(id: string): void {
  chars -= bodies.get(id)?.length ?? 0;
  bodies.delete(id);
}

export function keepSent({ id, body }: SentRow): void {
  forget(id);
  bodies.set(id, body);
  chars += body.length;
  for (const oldest of bodies.keys()) {
    if (chars <= MAX_CHARS) break;
    forget(oldest);
  }
}

/**
 * The live feed sends texts to larger chats without their keys. For a text that this device has sent, they needn't be
 * loaded.
 */
export function completeRow(received: Message): Message {
  const body = bodies.get(received.id);
  forget(received.id);
  return body === undefined ? received : { ...received, body };
}
