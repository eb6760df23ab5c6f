import { isKnownPrivate } from '@/keys/chatReaders';
import { isLocked } from '@/keys/envelopeFormat';
import type { Message, MessageKind } from './types';

/** News ("official") has a chat of its own, which is never encrypted. */
const WRITTEN_BY_BACKEND: readonly MessageKind[] = ['money', 'order', 'system', 'call', 'deleted'];

type Written = Pick<Message, 'kind' | 'e2e' | 'body'>;

/** In an encrypted chat, anybody with access to the backend could have written or read this message. */
export const isExposed = ({ kind, e2e, body }: Written): boolean =>
  !e2e && !isLocked(body) && !WRITTEN_BY_BACKEND.includes(kind);

/** Whether a message is exposed in a chat that this device knows to be encrypted. */
export const isKnownExposed = async (message: Written & Pick<Message, 'conversation_id'>, me?: string) =>
  isExposed(message) && (await isKnownPrivate(message.conversation_id, me));
