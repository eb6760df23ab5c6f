/** Media on their way out: where they are held up, and the tap that moves them on. */
import { enqueue, resumeUpload, retry, sendNow } from '@/messaging/outbox/outbox';
import type { Message } from '@/messaging/types';

type HeldUp = 'failed' | 'paused' | 'waiting';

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

/** The pictures and rows of these show how far their upload is; for others the line below does. */
export const showsUpload = ({ kind, view_once, meta }: Message): boolean =>
  kind === 'file' || ((kind === 'image' || kind === 'video') && !view_once && !meta?.round);
