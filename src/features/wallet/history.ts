/** Payments as they stand in the books. */
import { supabase } from '@/foundation/backend/backend';
import { callProcedure } from '@/foundation/backend/procedure';
import type { IsoTime } from '@/messaging/types';
import type { EscrowState } from './escrows';
import type { PayDetails, Payment, PaymentKind, PaymentStatus } from './payments';
import { readTogether } from './readTogether';

/** A payment as its two sides may see it. */
export interface PaymentRow extends Omit<Payment, 'details' | 'error'> {
  amount: number;
  payer: string | null;
  payee: string | null;
  /** The one message that tells of it, or the request that it pays. */
  mid: string | null;
}

/** Null: there is none that this user may see. Rejects without an answer. */
export const getPayment = readTogether<PaymentRow>('id', async (ids) => {
  const { data } = await supabase
    .from('payments')
    .select('id, status, amount, test, payer, payee, mid')
    .in('id', ids)
    .overrideTypes<PaymentRow[], { merge: false }>()
    .throwOnError();
  return data;
});

export interface PastPayment {
  id: string;
  kind: PaymentKind;
  amount: number;
  status: PaymentStatus;
  test: boolean;
  created_at: IsoTime;
  /** It came to the user. */
  incoming: boolean;
  other_name: string | null;
  mini_app: string | null;
  details: PayDetails;
  order_id: string | null;
  conversation_id: string | null;
  escrow_state: EscrowState | null;
}

export const myPayments = async (lim = 60): Promise<PastPayment[]> =>
  (await callProcedure('my_payments', { lim })) ?? [];
