/**
 * Payments as the app moves them on: it makes one, asks the payment service to start it and looks after it until it ends. The
 * service goes on by itself when nobody looks.
 */
import { supabase } from '@/foundation/backend/backend';
import { callProcedure } from '@/foundation/backend/procedure';
import { activeUid } from '@/foundation/stores/account';
import type { PayRequest } from './pay';
import { PayError } from './payErrors';

export type PaymentKind = 'p2p' | 'request' | 'airtime' | 'bill' | 'miniapp' | 'order' | 'tontine';

export type PaymentStatus =
  | 'created'
  /** The payer is asked to approve it on the phone. */
  | 'collecting'
  /** Money that waits for the buyer's word counts as paid. */
  | 'held'
  | 'paying_out'
  | 'completed'
  | 'refunding'
  | 'refunded'
  | 'failed'
  | 'cancelled';

/** What a payment is about: texts whose names depend on its kind. */
export type PayDetails = Record<string, string>;

export interface Payment {
  id: string;
  status: PaymentStatus;
  /** No real money moves. */
  test: boolean;
  /** Absent until the service has told it. */
  amount?: number;
  payer?: string | null;
  payee?: string | null;
  details?: PayDetails;
  error?: string | null;
}

const FINAL: readonly unknown[] = ['completed', 'held', 'failed', 'refunded', 'cancelled'] satisfies PaymentStatus[];
export const isFinal = (status: unknown): boolean => FINAL.includes(status);
export const isPaid = ({ status }: Payment): boolean => status === 'completed' || status === 'held';

export type PaymentsMode = 'live' | 'test';
let mode: PaymentsMode | undefined;

/**
 * Whether real money moves. Without an answer it is "live" for this once: nobody may be told by mistake that a payment is a
 * try.
 */
export async function paymentsMode(): Promise<PaymentsMode> {
  if (mode) return mode;
  const { data, error } = await supabase.from('app_config').select('value').eq('key', 'payments_mode').maybeSingle();
  if (error) return 'live';
  mode = data?.value === 'live' ? 'live' : 'test';
  return mode;
}

const ANSWER_MS = 30_000;

export async function askService(action: 'start' | 'status' | 'release' | 'refund', id: string): Promise<Payment> {
  const { data, error } = await supabase.functions.invoke<Payment>('ruzu-pay', {
    body: { action, id },
    timeout: ANSWER_MS,
  });
  if (!error && typeof data?.status === 'string') return data;
  const answer = (error as { context?: Partial<Response> } | null)?.context;
  if (!answer?.status) throw new PayError();
  const said = await answer.json?.().catch(() => null);
  throw new PayError(typeof said?.error === 'string' ? said.error : undefined, answer.status < 500);
}

export const paymentStatus = (id: string) => askService('status', id);

/** Gives its id. Nothing moves before `runPayment`. */
export const createPayment = (request: PayRequest & { amount: number; fromPhone: string }): Promise<string> =>
  callProcedure('pay_create', {
    pay_kind: request.kind,
    amount: Math.round(request.amount),
    payee: request.payee,
    details: request.details ?? {},
    conv: request.conv,
    mid: request.mid,
    oid: request.order,
    app: request.app,
    from_phone: request.fromPhone,
    protect: !!request.protect,
  });

type OnUpdate = (payment: Payment) => void;

const TEST_MS = 1500;
const wait = (ms: number) => new Promise((resolve) => setTimeout(resolve, ms));

/** Asks until the payment has ended, the time is up or somebody else uses the app. A lost answer changes nothing. */
async function follow(
  ask: (last: Payment | null) => Promise<Payment>,
  { everyMs, forMs }: { everyMs: number; forMs: number },
  onUpdate?: OnUpdate,
): Promise<Payment | null> {
  const uid = activeUid();
  const until = Date.now() + forMs;
  let payment: Payment | null = null;
  for (;;) {
    try {
      payment = await ask(payment);
    } catch (error) {
      if (error instanceof RefusedStart) throw error.reason;
    }
    if (payment) onUpdate?.(payment);
    if (isFinal(payment?.status)) return payment;
    await wait(payment?.test ? TEST_MS : everyMs);
    if (Date.now() >= until || activeUid() !== uid) return payment;
  }
}

class RefusedStart {
  readonly reason: PayError;
  constructor(reason: PayError) {
    this.reason = reason;
  }
}

const start = (id: string) =>
  askService('start', id).catch((error) => {
    throw error instanceof PayError && error.refused ? new RefusedStart(error) : error;
  });

/**
 * Starts a payment and looks after it for as long as a payer takes to approve it. Gives what is known then, ended or not.
 * Rejects only when the service refused to start it: nothing was taken then. A start whose answer got lost may have worked,
 * so it is tried again only after the service said that it did not.
 */
export async function runPayment(id: string, onUpdate?: OnUpdate): Promise<Payment> {
  let isFirst = true;
  const ask = (last: Payment | null) => {
    const starts = isFirst || last?.status === 'created';
    isFirst = false;
    return starts ? start(id) : paymentStatus(id);
  };
  return (await follow(ask, { everyMs: 4000, forMs: 180_000 }, onUpdate)) ?? { id, status: 'created', test: false };
}

/** Looks after a payment that was started already. Never rejects; gives null when nothing was ever heard of it. */
export const followPayment = (id: string, forMs: number, onUpdate?: OnUpdate): Promise<Payment | null> =>
  follow(() => paymentStatus(id), { everyMs: 6000, forMs }, onUpdate);
