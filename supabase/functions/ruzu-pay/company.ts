/**
 * The payment company, which moves money between its account and people's mobile money. We choose the id of each transfer, so
 * asking twice moves nothing twice. Settings: PAY_KEY, and PAY_URL for its trial service.
 */
import { env } from '../_shared/env.ts';

/** A transfer that the database wants to be sent, or looked after. */
export interface Transfer {
  id: string;
  kind: 'collect' | 'pay' | 'refund';
  amount: number;
  phone: string;
  network: 'mtn' | 'orange' | null;
  /** Send the request; else ask how it stands. */
  send: boolean;
  /** It waits for the operator too long: a person will send the money. */
  withdraw: boolean;
}

export interface News {
  /** The last two leave all open: something else may be found out later. */
  answer: 'done' | 'failed' | 'refused' | 'missing' | 'odd' | 'waiting' | 'silent';
  /** The operator's receipt, or the company's reason. */
  said?: string;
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

/** Gives null when there was no answer that tells anything: the request may have been taken all the same. */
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
  } catch (error) {
    console.error(`No answer of the payment company to ${method} ${path}: ${(error as Error).message}`);
  }
  return null;
}

async function send(transfer: Transfer): Promise<News> {
  const phoneNumber = transfer.phone.slice(1);
  let provider = transfer.network && PROVIDERS[transfer.network];
  if (!provider) {
    const guess = await call<{ provider?: string }>('POST', 'predict-provider', { phoneNumber });
    if (!guess) return { answer: 'silent' };
    if (!guess.body.provider) return { answer: 'refused', said: 'NO_PROVIDER' };
    provider = guess.body.provider;
  }
  const isIn = transfer.kind === 'collect';
  const person = { type: 'MMO', accountDetails: { phoneNumber, provider } };
  const answer = await call<{ status?: string; failureReason?: Reason }>('POST', isIn ? 'deposits' : 'payouts', {
    [isIn ? 'depositId' : 'payoutId']: transfer.id,
    amount: String(transfer.amount),
    currency: 'XAF',
    [isIn ? 'payer' : 'recipient']: person,
    customerMessage: 'Ruzuvavi',
  });
  if (!answer) return { answer: 'silent' };
  if (answer.status === 400 || answer.body.status === 'REJECTED') {
    return { answer: 'refused', said: answer.body.failureReason?.failureCode ?? 'REJECTED' };
  }
  return { answer: 'waiting' };
}

async function look({ id, kind, amount, withdraw }: Transfer): Promise<News> {
  const path = kind === 'collect' ? 'deposits' : 'payouts';
  const answer = await call<{ status?: string; data?: State }>('GET', `${path}/${id}`);
  if (answer?.body.status === 'NOT_FOUND') return { answer: 'missing' };
  const state = answer?.body.data;
  if (!state) return { answer: 'silent' };
  if (state.status === 'FAILED') return { answer: 'failed', said: state.failureReason?.failureCode ?? 'FAILED' };
  if (state.status === 'ENQUEUED' && withdraw) await call('POST', `payouts/fail-enqueued/${id}`);
  if (state.status !== 'COMPLETED') return { answer: 'waiting' };
  if (Number(state.amount) !== amount || state.currency !== 'XAF') {
    return { answer: 'odd', said: `COMPLETED with ${state.amount} ${state.currency}` };
  }
  return { answer: 'done', said: state.providerTransactionId };
}

export async function askCompany(transfer: Transfer): Promise<News> {
  if (env('PAY_KEY')) return transfer.send ? send(transfer) : look(transfer);
  return { answer: transfer.send ? 'refused' : 'silent', said: 'NOT_SET_UP' };
}
