import type { Payment } from '@/features/wallet';
import type { Dictionary } from '@/i18n/en';

/** Why a due is still unpaid after a payment attempt; undefined if it is paid. */
export function unpaidText({ status }: Payment, t: Dictionary): string | undefined {
  switch (status) {
    case 'completed':
    case 'held':
    case 'paying_out':
      return undefined;
    case 'failed':
    case 'cancelled':
      return t.payFailedText;
    case 'refunding':
    case 'refunded':
      return t.payStatusRefunded;
    default:
      return t.payStillWaiting;
  }
}
