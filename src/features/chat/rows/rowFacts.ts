import { isSameDay } from '@/i18n/times';
import type { Message } from '@/messaging/types';

interface RowFacts {
  /** Whether this is the first row of its day. */
  isDayStart: boolean;
  /** Whether this is the first of several rows by the same person. */
  isRunStart: boolean;
}

const isLine = ({ kind }: Message) => kind === 'system' || kind === 'call';

/** `older` is the message above the row. */
export function factsOf(message: Message, older: Message | undefined): RowFacts {
  const isDayStart = !older || !isSameDay(message.created_at, older.created_at);
  return { isDayStart, isRunStart: isDayStart || older!.sender_id !== message.sender_id || isLine(older!) };
}
