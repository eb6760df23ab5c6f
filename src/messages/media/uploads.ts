/** Media on their way out: where they are held up, and the tap that moves them on. */
import { enqueue, resumeUpload, retry, sendNow } from '@/messaging/outbox';
import type { Message } from '@/messaging/types';

export type HeldUp = 'failed' | 'paused' | 'waiting';

export function heldUp({ failed, pending, paused, waitWifi }: Message): HeldUp | null {
  if (failed) return 'failed';
  if (!pending) return null;
  return paused ? 'paused' : waitWifi ? 'waiting' : null;
}

export function moveOn(message: Message): void {
  const why = heldUp(message);
  if (why === 'paused') resumeUpload(message.id);
  else if (why === 'waiting') sendNow(message.id);
  // One that the outbox could not take in is handed over once more.
  else if (why === 'failed' && !retry(message.id)) enqueue(message).catch(() => {});
}
