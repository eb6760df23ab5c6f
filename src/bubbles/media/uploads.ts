/** Tells why an upload has stopped, and continues it after a tap. */
import { enqueue, resumeUpload, retry, sendNow } from '@/messaging/outbox/outbox';
import type { Message } from '@/messaging/types';

type HeldUp = 'failed' | 'paused' | 'waiting';

export function stalledReason({ failed, pending, paused, waitWifi }: Message): HeldUp | null {
  if (failed) return 'failed';
  if (!pending) return null;
  return paused ? 'paused' : waitWifi ? 'waiting' : null;
}

export function continueUpload(message: Message): void {
  const why = stalledReason(message);
  if (why === 'paused') resumeUpload(message.id);
  else if (why === 'waiting') sendNow(message.id);
  // The outbox doesn't know a message that it failed to accept, so that message is enqueued again.
  else if (why === 'failed' && !retry(message.id)) enqueue(message).catch(() => {});
}

/** These messages show the progress of their upload on the picture or file row; others show it beside the time. */
export const showsUpload = ({ kind, view_once, meta }: Message): boolean =>
  kind === 'file' || ((kind === 'image' || kind === 'video') && !view_once && !meta?.round);
