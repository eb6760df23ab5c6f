import { toMs } from '@/i18n/times';
import { isKnownPrivate } from '@/keys/chatReaders';
import { isLocked } from '@/keys/envelopeFormat';
import { hadSupportKey } from '@/keys/supportKey';
import { isKnownMarketChat } from './chatKinds';
import { DISPUTE_NOTICES, ORDER_NOTICE } from './orderNotices';
import type { Message, MessageKind } from './types';

/** News ("official") has a chat of its own, which is never encrypted. */
const WRITTEN_BY_BACKEND: readonly MessageKind[] = ['money', 'order', 'system', 'call', 'deleted'];

type Written = Pick<Message, 'kind' | 'e2e' | 'body' | 'meta'>;

const isOrderNotice = ({ kind, body, meta }: Written): boolean =>
  kind === 'text' && meta?.auto === 'order' && (ORDER_NOTICE.test(body) || DISPUTE_NOTICES.has(body));

/** In an encrypted chat, anybody with access to the backend could have written or read this message. */
export const isExposed = (message: Written): boolean =>
  !message.e2e && !isLocked(message.body) && !WRITTEN_BY_BACKEND.includes(message.kind) && !isOrderNotice(message);

/** An automatic reply of a shop. The backend writes it, and the app says so wherever it shows one. */
export const isAutoReply = ({ kind, meta }: Pick<Message, 'kind' | 'meta'>): boolean =>
  kind === 'text' && meta?.auto === true;

type Received = Written & Pick<Message, 'conversation_id'> & { created_at?: string };

export type Exposure = 'exposed' | 'auto' | null;

/**
 * "exposed": the message is, in a chat that this device knows to be encrypted. Chats with shops are since the marketplace team has
 * a key. "auto": it would be, if it weren't an automatic reply. Without `created_at`, the message counts as new.
 */
export async function exposureOf(message: Received, me?: string): Promise<Exposure> {
  const { conversation_id: conv, created_at } = message;
  if (!isExposed(message)) return null;
  if (await isKnownPrivate(conv, me)) return 'exposed';
  const sentAt = created_at ? toMs(created_at) : Number.POSITIVE_INFINITY;
  if (!isKnownMarketChat(conv) || !(await hadSupportKey(sentAt, me))) return null;
  return isAutoReply(message) ? 'auto' : 'exposed';
}
