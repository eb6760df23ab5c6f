/**
 * Payments: "start", "status", "release" and "refund" by the people concerned. The database decides what each may do and
 * commits every step; here the payment company is told, and its answers are brought back. Without an action it moves on what
 * waits, when nobody asks any more: the database calls it so every minute. Anybody may, and so may the company's callback: it
 * takes nothing from the caller and tells nothing.
 */
import { field, handler, Refusal, UUID } from '../_shared/answers.ts';
import { asCaller, ask } from '../_shared/clients.ts';
import { askCompany, type Transfer } from './company.ts';

const AT_ONCE = 5;
/** The app waits for half a minute, the hosted service for two and a half. */
const ANSWER_MS = 15_000;
const JOB_MS = 100_000;

/** Tells the company about one payment until there is nothing more to tell it now. */
async function move(pid: string, until: number) {
  let next = await ask<Transfer | null>('pay_turn', { pid });
  while (next && Date.now() < until) next = await ask('pay_turn', { pid, tid: next.id, ...(await askCompany(next)) });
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
    await Promise.all(Array.from({ length: AT_ONCE }, work));
  }
}

export default handler(async (body, req) => {
  if (!('action' in body)) {
    await moveAll();
    return {};
  }
  const action = field(body, 'action', /^(start|status|release|refund)$/);
  const pid = field(body, 'id', UUID);
  const client = asCaller(req);
  const act = async (what: string) => {
    const { data, error, status } = await client.rpc('pay_act', { action: what, pid });
    // The app takes a status below 500 for a refusal: nothing has begun.
    if (error) throw new Refusal(status >= 400 && status < 500 ? status : 503, error.message);
    return data as { waits: boolean; payment: Record<string, unknown> };
  };
  const answer = await act(action);
  if (!answer.waits) return answer.payment;
  await move(pid, Date.now() + ANSWER_MS);
  return (await act('status')).payment;
});
