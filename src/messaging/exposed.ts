import { isLocked } from '@/keys/envelopeFormat';
import type { Message, MessageKind } from './types';

const WRITTEN_BY_BACKEND: readonly MessageKind[] = ['money', 'order', 'official', 'system', 'call', 'deleted'];

/** In an encrypted chat, anybody with access to the backend could have written or read this message. */
export const isExposed = ({ kind, e2e, body }: Pick<Message, 'kind' | 'e2e' | 'body'>): boolean =>
  !e2e && !isLocked(body) && !WRITTEN_BY_BACKEND.includes(kind);
