/** Money that waits until the buyer has what was bought. */
import { supabase } from '@/foundation/backend/backend';
import { callProcedure } from '@/foundation/backend/procedure';
import { toMs } from '@/i18n/times';
import type { IsoTime } from '@/messaging/types';
import { askService } from './payments';
import { readTogether } from './readTogether';

export type EscrowState = 'held' | 'disputed' | 'releasing' | 'released' | 'refunding' | 'refunded';

export interface Escrow {
  payment_id: string;
  buyer: string | null;
  seller: string | null;
  amount: number;
  what: string;
  state: EscrowState;
  /** When it goes to the seller without the buyer's word. */
  release_after: IsoTime;
  /** Who reported a problem, what they said, and what the other side answered. */
  dispute_by: string | null;
  dispute_reason: string | null;
  seller_answer: string | null;
}

const COLUMNS =
  'payment_id, buyer, seller, amount, what, state, release_after, dispute_by, dispute_reason, seller_answer';

/** Null: no money is held for it yet. Rejects without an answer. */
export const getEscrow = readTogether<Escrow>('payment_id', async (ids) => {
  const { data } = await supabase
    .from('escrows')
    .select(COLUMNS)
    .in('payment_id', ids)
    .overrideTypes<Escrow[], { merge: false }>()
    .throwOnError();
  return data;
});

/** The money goes to the seller: the buyer's word, or the team's. */
export const releaseEscrow = (paymentId: string) => askService('release', paymentId);
/** The money goes back to the buyer: the seller's word, or the team's. */
export const refundEscrow = (paymentId: string) => askService('refund', paymentId);
/** Reports a problem, or answers the other side's report. */
export const disputeEscrow = (pid: string, reason: string) => callProcedure('escrow_dispute', { pid, reason });

/** The state to show: money that is being moved still counts as held. */
export const escrowShown = (state: EscrowState | null | undefined): EscrowState | null =>
  state === 'releasing' || state === 'refunding' ? 'held' : (state ?? null);

/** Whether the payment service has to be asked, so that it moves the money on. */
export const escrowNeedsService = (escrow: Escrow | null | undefined, now: number): boolean =>
  !!escrow &&
  (escrow.state === 'releasing' ||
    escrow.state === 'refunding' ||
    (escrow.state === 'held' && toMs(escrow.release_after) <= now));

export interface EscrowDispute {
  payment_id: string;
  amount: number;
  test: boolean;
  updated_at: IsoTime;
  what: string;
  buyer: string | null;
  buyer_name: string | null;
  seller_name: string | null;
  dispute_by: string | null;
  dispute_reason: string | null;
  seller_answer: string | null;
  conversation_id: string | null;
  order_id: string | null;
}

/** Disputes that wait for a decision of the support team. */
export const disputes = async (): Promise<EscrowDispute[]> => (await callProcedure('escrow_disputes')) ?? [];
