import { ms } from '@/messaging/mergeMessages';
import type { ChatMember } from '@/messaging/types';

/**
 * Up to when, in ms, all others have read and received; 0 is never. Who tells nobody what they read holds up the ticks of
 * nobody; who has received nothing yet does.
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
