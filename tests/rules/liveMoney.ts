/** Helpers to test live payments: a mock of the payment company, and users with mobile money. */
import { randomUUID } from 'node:crypto';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { text as readText } from 'node:stream/consumers';
import type { SupabaseClient } from '@supabase/supabase-js';
import type { TestBackend } from '../backend/harness';

/** A deposit or a payout as the company has recorded it. */
export interface Transfer {
  id: string;
  way: 'deposits' | 'payouts';
  amount: number;
  phone: string;
  provider: string;
  status: string;
  reason?: string;
  /** Number of requests that the company received for this transfer. */
  posts: number;
  looks: number;
}

/**
 * Result of a transfer: completed, pending for ever ("PROCESSING", "ENQUEUED"), refused immediately, or failed later.
 */
export type TransferResult = 'COMPLETED' | 'PROCESSING' | 'ENQUEUED' | { refused: string } | { failed: string };

/** Connection lost before or after the company has processed the request, or "busy" for an error response. */
type Fault = 'lost before' | 'lost after' | 'busy' | undefined;

const hasEnded = ({ status }: Transfer) => status === 'COMPLETED' || status === 'FAILED';

const PROVIDERS = ['MTN_MOMO_CMR', 'ORANGE_CMR'];
const FIELDS = ['amount', 'currency', 'customerMessage'];

export class Company {
  readonly books = new Map<string, Transfer>();
  url = '';
  /** Decides how a transfer ends. */
  resultOf: (transfer: Transfer) => TransferResult = () => 'COMPLETED';
  /** Decides which requests fail. */
  fault: (method: string, way: string) => Fault = () => undefined;
  /** Number of status requests until a transfer reaches its result. */
  delay: () => number = () => 1;
  /** Number of status requests that report an accepted transfer as unknown. */
  lag: () => number = () => 0;
  private lags = new Map<string, number>();
  private waits = new Map<string, number>();
  private server = createServer(async (req, res) => {
    const text = await readText(req).catch(() => undefined);
    // A backend that was killed leaves its request incomplete, or closes the connection before it was read.
    if (text === undefined || !req.complete) return void res.destroy();
    const [, , way, id] = req.url!.split('/') as [string, string, Transfer['way'], string?];
    const fault = this.fault(req.method!, way);
    const answer = (status: number, body: unknown) => {
      if (fault === 'lost after') return void res.destroy();
      res.writeHead(status, { 'content-type': 'application/json' }).end(JSON.stringify(body));
    };
    if (fault === 'lost before') return void res.destroy();
    if (fault === 'busy') return answer(500, { failureReason: { failureCode: 'UNKNOWN_ERROR' } });
    if (req.headers.authorization !== 'Bearer company-key') {
      return answer(401, { failureReason: { failureCode: 'NO_AUTHENTICATION' } });
    }
    if (req.method === 'GET') return answer(200, this.look(way, id!));
    if (id === 'fail-enqueued') {
      const withdrawn = this.books.get(req.url!.split('/')[4]!);
      // The backend may ask twice at the same moment.
      if (withdrawn?.status !== 'ENQUEUED') return answer(200, { status: 'REJECTED' });
      Object.assign(withdrawn, { status: 'FAILED', reason: 'MANUALLY_CANCELLED' });
      return answer(200, { status: 'ACCEPTED' });
    }
    answer(...this.take(way, JSON.parse(text)));
  });

  async start() {
    await new Promise<void>((ready) => this.server.listen(0, '127.0.0.1', ready));
    this.url = `http://127.0.0.1:${(this.server.address() as AddressInfo).port}`;
    return this;
  }
  close() {
    this.server.closeAllConnections();
    this.server.close();
  }

  private take(way: Transfer['way'], body: Record<string, unknown>): [number, unknown] {
    const [key, person] = way === 'deposits' ? ['depositId', 'payer'] : ['payoutId', 'recipient'];
    const bad = (failureCode: string): [number, unknown] => [400, { failureReason: { failureCode } }];
    const account = (body[person] as { type: string; accountDetails: { phoneNumber: string; provider: string } }) ?? {};
    const { phoneNumber, provider } = account.accountDetails ?? {};
    const id = String(body[key]);
    if (Object.keys(body).some((name) => ![...FIELDS, key, person].includes(name))) return bad('UNSUPPORTED_PARAMETER');
    const isSound =
      /^[0-9a-f]{8}-[0-9a-f]{4}-4[0-9a-f]{3}-[89ab][0-9a-f]{3}-[0-9a-f]{12}$/.test(id) &&
      typeof body.amount === 'string' &&
      /^[1-9]\d*$/.test(body.amount) &&
      body.currency === 'XAF' &&
      account.type === 'MMO' &&
      /^237\d{9}$/.test(phoneNumber) &&
      PROVIDERS.includes(provider) &&
      /^[A-Za-z0-9 ]{4,22}$/.test(String(body.customerMessage ?? 'none'));
    if (!isSound) return bad('INVALID_PARAMETER');

    const known = this.books.get(id);
    if (known) {
      known.posts++;
      return [200, { [key]: id, status: 'DUPLICATE_IGNORED' }];
    }
    const made: Transfer = {
      id,
      way,
      amount: Number(body.amount),
      phone: phoneNumber,
      provider,
      status: 'ACCEPTED',
      posts: 1,
      looks: 0,
    };
    const result = this.resultOf(made);
    if (typeof result === 'object' && 'refused' in result) {
      return [200, { [key]: id, status: 'REJECTED', failureReason: { failureCode: result.refused } }];
    }
    this.books.set(id, made);
    this.ends.set(id, result);
    this.waits.set(id, this.delay());
    this.lags.set(id, this.lag());
    return [200, { [key]: id, status: 'ACCEPTED' }];
  }
  private ends = new Map<string, TransferResult>();

  /** Whether a transfer of this kind has not ended. */
  isBusy(way: Transfer['way']): boolean {
    return [...this.books.values()].some((kept) => kept.way === way && !hasEnded(kept));
  }

  private end(kept: Transfer) {
    const end = this.ends.get(kept.id)!;
    if (hasEnded(kept)) return;
    if (typeof end === 'string') kept.status = end;
    else if ('failed' in end) Object.assign(kept, { status: 'FAILED', reason: end.failed });
  }
  /** Completes all transfers, as if enough time had passed. */
  endAll() {
    for (const kept of this.books.values()) this.end(kept);
    this.lags.clear();
  }

  private look(way: Transfer['way'], id: string) {
    const kept = this.books.get(id);
    const lag = this.lags.get(id) ?? 0;
    this.lags.set(id, lag - 1);
    if (kept?.way !== way || lag > 0) return { status: 'NOT_FOUND' };
    if (++kept.looks >= this.waits.get(id)!) this.end(kept);
    return {
      status: 'FOUND',
      data: {
        status: kept.status,
        amount: `${kept.amount}.00`,
        currency: 'XAF',
        providerTransactionId: kept.status === 'COMPLETED' ? `MP${id.slice(0, 8)}` : undefined,
        failureReason: kept.reason && { failureCode: kept.reason, failureMessage: 'The amount is blocked' },
      },
    };
  }
}

export interface Payer {
  id: string;
  phone: string;
  token: string;
  client: SupabaseClient;
}

let count = 0;
/** A user who receives payments on the phone number of their account. */
export async function newPayer({ db, keys, client }: TestBackend, business?: object): Promise<Payer> {
  const [id, session] = [randomUUID(), randomUUID()];
  const phone = `+23767${String(1_000_000 + ++count)}`;
  await db.system('insert into auth.users (id, email) select $1, private.account_mail($2)', [id, phone]);
  await db.system('insert into auth.sessions (id, user_id) values ($1, $2)', [session, id]);
  await db.system('insert into public.profiles (id, phone, name, business) values ($1, $2, $3, $4::jsonb)', [
    ...[id, phone, `Person ${count}`, business ? JSON.stringify(business) : null],
  ]);
  await db.system('insert into public.wallet_profiles values ($1, $2, $3)', [id, phone, 'mtn']);
  const token = keys.signToken({ role: 'authenticated', sub: id, session_id: session });
  return { id, phone, token, client: client(token) };
}
