import type { Payment } from '@/features/wallet';
import type { Dictionary } from '@/i18n/en';

/** Why a due is not paid yet after somebody tried; undefined when it is. */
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
