/** Replies and reactions that people give on a notification, without opening the app. */

import { logFailure, withTimeout } from '@/foundation/errors';
import { RuzuCall } from '@/foundation/phone/companion';
import { activeUid } from '@/foundation/stores/account';
import { myRing, setupKeys } from '@/keys/keyRing';
import { queueMarkRead, queueReact } from '@/messaging/actionQueue';
import { newId } from '@/messaging/messageService';
import { enqueue, isQueued, onOutbox, startOutbox } from '@/messaging/outbox/outbox';
import { cachedProfile } from '@/session/sessionState';

export interface PendingReply {
  /** The chat. */
  conv: string;
  /** To whom the notification was shown; somebody else may use the phone by now. */
  uid?: string;
  text?: string;
  /** The message on the notification, for a reaction. */
  mid?: string;
  emoji?: string;
}

const LONGEST_WAIT_MS = 30_000;

/** From the device's memory: without a network the auth service tells nothing. */
export const signedInUser = async () => activeUid() ?? (await cachedProfile())?.id;

/** Hands the reply to the queue that keeps it until it is sent; gives the id of the message that it became. */
async function queueReply({ conv, uid, text, mid, emoji }: PendingReply, sender: string, at: number) {
  const body = text?.trim();
  if (!conv || (uid && uid !== sender)) return;
  let id: string | undefined;
  if (emoji && mid) await queueReact(mid, emoji).catch((error) => logFailure('Reacting from a notification', error));
  else if (body) {
    id = newId();
    const created_at = new Date(at).toISOString();
    await enqueue({ id, conversation_id: conv, sender_id: sender, body, kind: 'text', created_at });
  } else return;
  queueMarkRead(conv).catch((error) => logFailure('Marking a chat as read', error));
  return id;
}

/** Ends when the message is sent or given up. What takes longer is sent when the app runs again. */
async function untilSettled(id: string): Promise<void> {
  let stop = () => {};
  const settled = new Promise<void>((done) => {
    stop = onOutbox((message) => {
      if (message.id === id && (!message.pending || message.failed)) done();
    });
    isQueued(id).then((isWaiting) => isWaiting || done());
  });
  await withTimeout(settled, LONGEST_WAIT_MS).catch(() => {});
  stop();
}

/** For a phone that runs no more of the app than this: it may stop the script as soon as this ends. */
export async function sendReply(reply: PendingReply): Promise<void> {
  const sender = await signedInUser();
  if (!sender) return;
  if (!myRing()) await setupKeys(sender).catch(() => {});
  startOutbox();
  const id = await queueReply(reply, sender, Date.now());
  if (id) await untilSettled(id);
}

/** All that the phone has kept, at once: it hands them out a single time, and the app may be closed any moment. */
export async function sendPendingReplies(): Promise<void> {
  const sender = await signedInUser();
  if (!sender) return;
  const now = Date.now();
  const replies = parse(RuzuCall.takePendingReplies());
  const done = await Promise.allSettled(replies.map((reply, i) => queueReply(reply, sender, now + i)));
  for (const one of done) if (one.status === 'rejected') logFailure('A reply to a notification', one.reason);
}

function parse(text: string): PendingReply[] {
  try {
    const found: unknown = JSON.parse(text);
    return Array.isArray(found) ? found : [];
  } catch {
    return [];
  }
}
