/** Sends, schedules and edits messages, and encrypts them first. */
import { serverNow, supabase } from '@/foundation/backend/backend';
import { callProcedure } from '@/foundation/backend/procedure';
import { isLocked, lockMessage, unlockMessages } from '@/keys/envelopes';
import { myRing } from '@/keys/ringStore';
import { isMarketChat } from '../chatService';
import { indexSent } from '../searchIndex';
import type { Message, MessageMeta, OutgoingMessage, ScheduledMessage } from '../types';
import { keepSent, type SentRow } from './sentRows';

/** Encrypts a message. Null when a member of the chat has no key, so that it must go out unencrypted. */
async function lock(conv: string, body: string, meta: MessageMeta): Promise<string | null> {
  const isBusiness = await isMarketChat(conv);
  // Signing out removes the keys first. A message that is being sent must then neither go out unencrypted nor as the
  // next user.
  const uid = myRing()?.userId;
  const envelope = uid && (await lockMessage(conv, { b: body, m: meta }, isBusiness));
  if (!uid || myRing()?.userId !== uid) throw new Error('no keys to lock with');
  return envelope || null;
}

/**
 * The unencrypted content of a message, without fields that the backend must not see. Throws when the message can't do
 * without them.
 */
function inTheClear({ kind, body, meta: { pq, ...meta } = {} }: OutgoingMessage): Pick<Message, 'body' | 'meta'> {
  if (meta.fk || meta.tk) throw new Error('file is locked but the message cannot be');
  if (meta.live) throw new Error('live location is locked but the message cannot be');
  return { body: kind === 'event' ? withoutLinkKey(body) : body, meta };
}

function withoutLinkKey(body: string): string {
  try {
    const { lk, ...event } = JSON.parse(body);
    return lk === undefined ? body : JSON.stringify(event);
  } catch {
    return body;
  }
}

const flagsOf = ({ silent, urgent }: MessageMeta): MessageMeta => ({
  ...(silent && { silent: true }),
  ...(urgent && { urgent: true }),
});

const isDefault = (value: unknown): boolean =>
  value === undefined || value === null || value === false || (Array.isArray(value) && !value.length);

/** Leaves out columns whose value is the backend's default, to save traffic. */
const withoutDefaults = (row: SentRow) =>
  Object.fromEntries(Object.entries(row).filter(([, value]) => !isDefault(value)));

/**
 * Stores a message on the backend, encrypted if every member has a key. Returns whether it was encrypted. A message
 * that is there already counts as sent. `ready` runs during the encryption, and nothing is sent before it resolves.
 */
export async function sendMessage(
  message: OutgoingMessage,
  signal?: AbortSignal,
  ready?: Promise<void>,
): Promise<boolean> {
  const { body, meta = {}, ...columns } = message;
  const [envelope] = await Promise.all([lock(message.conversation_id, body, meta), ready]);
  const content: Pick<Message, 'body' | 'meta'> = envelope
    ? { body: envelope, meta: { e2e: 1, ...flagsOf(meta) } }
    : inTheClear(message);
  const row = { ...columns, ...content };
  keepSent(row);
  let insert = supabase.from('messages').insert(withoutDefaults(row));
  if (signal) insert = insert.abortSignal(signal);
  const { error } = await insert;
  if (error && error.code !== '23505') throw error;

  const uid = myRing()?.userId;
  if (envelope && uid) indexSent({ ...message, sender_id: uid, created_at: new Date(serverNow()).toISOString() });
  return !!envelope;
}

export async function scheduleMessage(message: OutgoingMessage, at: Date | number): Promise<void> {
  const { id, conversation_id, body, meta = {}, mentions = [], reply_to = null } = message;
  const envelope = await lock(conversation_id, body, meta);
  const content = envelope ? { body: envelope, meta: { e2e: 1 } } : inTheClear(message);
  await callProcedure('schedule_message', {
    mid: id,
    conv: conversation_id,
    at: new Date(at).toISOString(),
    b: content.body,
    m: content.meta,
    ment: mentions,
    reply: reply_to,
  });
}

/** The user's scheduled messages in a chat, the next one first. */
export async function myScheduled(conv: string): Promise<ScheduledMessage[]> {
  const { data } = await supabase
    .from('scheduled_messages')
    .select('id,conversation_id,send_at,body,meta,refused')
    .eq('conversation_id', conv)
    .order('send_at')
    .throwOnError();
  const ring = myRing();
  if (!ring || !data.some(({ body }) => isLocked(body))) return data;
  return unlockMessages(
    data.map((row) => ({ ...row, sender_id: ring.userId })),
    ring.userId,
  );
}

export const sendScheduledNow = (mid: string) => callProcedure('send_scheduled_now', { mid });
/** False when the message was already sent. */
export const cancelScheduled = async (mid: string) =>
  (await callProcedure<boolean | null>('cancel_scheduled', { mid })) !== false;

export async function editMessage(message: Message, body: string): Promise<void> {
  let newBody: string | null = body;
  if (message.e2e === 'ok') {
    const { e2e, ...meta } = message.meta ?? {};
    newBody = await lock(message.conversation_id, body, meta);
    if (!newBody) throw new Error('cannot lock');
  }
  await callProcedure('edit_message', { mid: message.id, new_body: newBody });
}
