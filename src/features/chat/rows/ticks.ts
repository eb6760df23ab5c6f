import { ms } from '@/messaging/mergeMessages';
import type { ChatMember } from '@/messaging/types';

/**
 * The times, in ms, up to which all others have read and received messages; 0 means never. People who hide their read
 * receipts don't hold back the read ticks. People who have received nothing yet do hold back the delivered ticks.
 */
export function ticksOf(members: readonly ChatMember[], myId: string): { readUpTo: number; deliveredUpTo: number } {
  const others = members.filter(({ id }) => id !== myId);
  const reads = others.flatMap(({ lastReadAt }) => (lastReadAt ? [ms(lastReadAt)] : []));
  const deliveries = others.map(({ lastReadAt, lastDeliveredAt }) => Math.max(ms(lastDeliveredAt), ms(lastReadAt)));
  return {
    readUpTo: reads.length ? Math.min(...reads) : 0,
    deliveredUpTo: deliveries.length ? Math.min(...deliveries) : 0,
  };
}
