/**
 * The payment provider, which moves money between its account and users' mobile money. The id of each transfer is chosen
 * here, so a repeated request moves no money twice. Settings: PAY_KEY, and PAY_URL for the provider's test service.
 */
import { env } from '../_shared/env.ts';

/** A transfer that the database wants to be sent or checked. */
export interface Transfer {
  id: string;
  kind: 'collect' | 'pay' | 'refund';
  amount: number;
  phone: string;
  network: 'mtn' | 'orange';
  /** Whether to send the transfer. Otherwise its status is queried. */
  send: boolean;
  /** The transfer has waited for the operator too long. It is cancelled, and a team member will send the money. */
  withdraw: boolean;
}

interface ProviderAnswer {
  /** The last two leave the transfer open, because its result may still become known. So does "odd" for a payout. */
  answer: 'done' | 'failed' | 'refused' | 'missing' | 'odd' | 'waiting' | 'silent';
  /** The operator's receipt, or the provider's error code. */
  said?: string;
  /** With "odd": the amount that was taken instead. */
  took?: number;
}

interface Reason {
  failureCode?: string;
}
interface State {
  status?: string;
  amount?: string;
  currency?: string;
  providerTransactionId?: string;
  failureReason?: Reason;
}

const PROVIDERS = { mtn: 'MTN_MOMO_CMR', orange: 'ORANGE_CMR' };

/** The provider does not accept our key, so it has not looked at the request. */
const isLockedOut = ({ status }: { status: number }) => status === 401 || status === 403;

/** Returns null without a useful response. The provider may still have accepted the request. */
async function call<T>(method: string, path: string, body?: object): Promise<{ status: number; body: T } | null> {
  try {
    const response = await fetch(`${env('PAY_URL') ?? 'https://api.pawapay.io'}/v2/${path}`, {
      method,
      headers: { 'Content-Type': 'application/json', Authorization: `Bearer ${env('PAY_KEY')}` },
      body: body && JSON.stringify(body),
      signal: AbortSignal.timeout(10_000),
    });
    const answer = (await response.json()) as T;
    if (response.ok || response.status === 400) return { status: response.status, body: answer };
    console.error(`The payment company answered ${response.status} to ${method} ${path}`);
    if (isLockedOut(response)) return { status: response.status, body: answer };
  } catch (error) {
    console.error(`No answer of the payment company to ${method} ${path}: ${(error as Error).message}`);
  }
  return null;
}

async function send(transfer: Transfer): Promise<ProviderAnswer> {
  const phoneNumber = transfer.phone.slice(1);
  const isIn = transfer.kind === 'collect';
  // A payer must not wait for a prompt that never comes. The money of a payout is here already: it leaves once the key is
  // right again.
  const lockedOut: ProviderAnswer = isIn ? { answer: 'refused', said: 'NO_AUTHENTICATION' } : { answer: 'silent' };
  const person = { type: 'MMO', accountDetails: { phoneNumber, provider: PROVIDERS[transfer.network] } };
  const answer = await call<{ status?: string; failureReason?: Reason }>('POST', isIn ? 'deposits' : 'payouts', {
    [isIn ? 'depositId' : 'payoutId']: transfer.id,
    amount: String(transfer.amount),
    currency: 'XAF',
    [isIn ? 'payer' : 'recipient']: person,
    customerMessage: 'Ruzuvavi',
  });
  if (!answer) return { answer: 'silent' };
  if (isLockedOut(answer)) return lockedOut;
  if (answer.status === 400 || answer.body.status === 'REJECTED') {
    return { answer: 'refused', said: answer.body.failureReason?.failureCode ?? 'REJECTED' };
  }
  return { answer: 'waiting' };
}

async function queryStatus({ id, kind, amount, withdraw }: Transfer): Promise<ProviderAnswer> {
  const path = kind === 'collect' ? 'deposits' : 'payouts';
  const answer = await call<{ status?: string; data?: State }>('GET', `${path}/${id}`);
  if (answer?.body.status === 'NOT_FOUND') return { answer: 'missing' };
  const state = answer?.body.data;
  if (!state) return { answer: 'silent' };
  if (state.status === 'FAILED') return { answer: 'failed', said: state.failureReason?.failureCode ?? 'FAILED' };
  if (state.status === 'ENQUEUED' && withdraw) await call('POST', `payouts/fail-enqueued/${id}`);
  if (state.status !== 'COMPLETED') return { answer: 'waiting' };
  if (Number(state.amount) !== amount || state.currency !== 'XAF') {
    const took = state.currency === 'XAF' ? Math.round(Number(state.amount)) : 0;
    return { answer: 'odd', said: `COMPLETED with ${state.amount} ${state.currency}`, ...(took > 0 && { took }) };
  }
  return { answer: 'done', said: state.providerTransactionId };
}

export async function askProvider(transfer: Transfer): Promise<ProviderAnswer> {
  if (env('PAY_KEY')) return transfer.send ? send(transfer) : queryStatus(transfer);
  return { answer: transfer.send ? 'refused' : 'silent', said: 'NOT_SET_UP' };
}
