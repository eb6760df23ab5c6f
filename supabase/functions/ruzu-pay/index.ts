/**
 * Payments: the people concerned can "start", "cancel", "release" or "refund" them and query their "status". The database
 * checks permissions and commits every step; this function sends the requests to the payment provider and returns its
 * answers.
 *
 * Without an action, it advances all payments that are due. The database calls it like this every minute, and the
 * provider's callback may do so too. That needs no authentication, because it takes no input and returns nothing.
 */
import { afterAnswer } from '../_shared/afterAnswer.ts';
import { field, handler, Refusal, UUID } from '../_shared/answers.ts';
import { asCaller, ask } from '../_shared/clients.ts';
import { askProvider, type Transfer } from './company.ts';

const CONCURRENCY = 5;
/** The app waits for 30 seconds, the hosted service for 150. */
const ANSWER_MS = 15_000;
const JOB_MS = 100_000;

/** Sends the provider one request after another for a payment, until nothing more is due now. */
async function move(pid: string, until: number) {
  let next = await ask<Transfer | null>('pay_turn', { pid });
  while (next && Date.now() < until) next = await ask('pay_turn', { pid, tid: next.id, ...(await askProvider(next)) });
}

async function moveAll() {
  const until = Date.now() + JOB_MS;
  const seen = new Set<string>();
  while (Date.now() < until) {
    const due = ((await ask<string[] | null>('pay_due', {})) ?? []).filter((pid) => !seen.has(pid));
    if (!due.length) break;
    for (const pid of due) seen.add(pid);
    const work = async () => {
      for (let pid = due.pop(); pid && Date.now() < until; pid = due.pop()) {
        await move(pid, until).catch((error) => console.error(`Payment ${pid}:`, error));
      }
    };
    await Promise.all(Array.from({ length: CONCURRENCY }, work));
  }
}

export default handler(async (body, req) => {
  if (!('action' in body)) {
    afterAnswer(moveAll());
    return {};
  }
  const action = field(body, 'action', /^(start|status|cancel|release|refund)$/);
  const pid = field(body, 'id', UUID);
  const client = asCaller(req);
  // What a team member has read of the dispute that they decide. Older apps don't send it.
  const seen = 'seen' in body && field(body, 'seen', /^[\d-]{10}[T ][\d:.]+(Z|[+-][\d:]+)$/);
  const act = async (what: string) => {
    const { data, error, status } = await client.rpc('pay_act', { action: what, pid, ...(seen && { seen }) });
    // The app treats a status below 500 as a refusal, which means that no payment has started.
    if (error) throw new Refusal(status >= 400 && status < 500 ? status : 503, error.message);
    return data as { waits: boolean; payment: Record<string, unknown> };
  };
  const answer = await act(action).catch(async (error) => {
    // Until it expires, a refused payment would stand in the payer's list as one in progress.
    if (action === 'start' && error instanceof Refusal && error.status < 500) await act('cancel').catch(() => {});
    throw error;
  });
  if (!answer.waits) return answer.payment;
  await move(pid, Date.now() + ANSWER_MS);
  return (await act('status')).payment;
});
