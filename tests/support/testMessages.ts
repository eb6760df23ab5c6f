/** Creates messages for tests. */
import type { Message } from '@/messaging/types';

/**
 * `more` is spread last, so it overrides the defaults and even `id` and `body`.
 */
export const message = (id: string, body: string, more: Partial<Message> = {}): Message => ({
  id,
  conversation_id: 'chat',
  sender_id: 'ben',
  body,
  kind: 'text',
  created_at: '2026-03-01T10:05:00.123456+00:00',
  ...more,
});
