/*
 * Runs the payment function against a simulated payment company and a test database, and checks
 * where the money ends up when requests are refused, lost or late. A test usually creates a
 * payment with make, starts it through ask, and lets until poll it while pass moves the stored
 * times back. inBooks then compares the transfers in the database with what the company recorded.
 * The tests share one backend and one company; they may change its behaviour and the key in the
 * environment, because both are reset after each test.
 */
import assert from 'node:assert/strict';
import { after, afterEach, before, test } from 'node:test';
import type { FunctionsHttpError } from '@supabase/supabase-js';
import { type TestBackend, testBackend } from '../backend/harness';
import { Company, newPayer, type Payer, type Transfer, type TransferResult } from './liveMoney';

let backend: TestBackend;
const company = new Company();
// The company starts first because its URL goes into the environment, which is filled before the
// backend starts.
before(async () => {
  await company.start();
  Object.assign(process.env, { PAY_URL: company.url, PAY_KEY: 'company-key' });
  backend = await testBackend({ testMode: false });
  await backend.db.system("update public.app_config set value = 'live' where key = 'payments_mode'");
});
after(async () => {
  // The backend is undefined if the setup failed early. The company must still be closed then.
  await backend?.close();
  company.close();
});
afterEach(() => {
  // Restored here rather than in the tests, so that a failed assertion can't pass an expired key
  // or a failing company on to the next test.
  process.env.PAY_KEY = 'company-key';
  Object.assign(company, { resultOf: () => 'COMPLETED', fault: () => undefined, delay: () => 1 });
});

async function make({ client }: Payer, pay_kind: string, amount: number, more: object): Promise<string> {
  // A refusal by the database becomes a rejected promise, on which the airtime check with
  // assert.rejects relies.
  return (await client.rpc('pay_create', { pay_kind, amount, from_phone: '+237650000001', ...more }).throwOnError())
    .data;
}

/** Calls the payment function like the app does. Returns the payment, or the error with its status. */
async function ask({ client }: Payer, action: string, id: string): Promise<Record<string, unknown>> {
  const { data, error } = await client.functions.invoke('ruzu-pay', { body: { action, id } });
  if (!error) return data;
  // The Supabase client puts the Response of an HTTP error into context. Its status is merged with
  // the JSON body, so a 403 becomes { refused: 403, error: 'not allowed' }.
  const response = (error as FunctionsHttpError).context as Response;
  return { refused: response.status, ...((await response.json()) as object) };
}

/**
 * Moves the stored times of open transfers back instead of waiting. All three columns shift by the
 * same interval, so the distances between them stay the same. Finished transfers are left alone.
 */
const pass = (pid: string, time = '10 seconds') =>
  backend.db.system(
    `update private.transfers set next_at = next_at - $2::interval, since = since - $2::interval, sent_at = sent_at - $2::interval
     where payment_id = $1 and state = 'open'`,
    [pid, time],
  );

/** Polls the status like the app does, with time passing in between, until the payment has this status. */
async function until(payer: Payer, pid: string, status: string) {
  let payment: Record<string, unknown> = {};
  // At most 12 polls with 10 seconds each, so two minutes pass for the payment at most. That stays
  // far below the fifteen minutes after which an unanswered request fails.
  for (let tries = 0; tries < 12 && payment.status !== status; tries++) {
    await pass(pid);
    payment = await ask(payer, 'status', pid);
  }
  assert.equal(payment.status, status);
  return payment;
}

/**
 * Sorting by kind gives a fixed order. Tests that expect the deposit before the payout depend on
 * it.
 */
const transfersOf = (pid: string) =>
  backend.db.system<{ id: string; kind: string; state: string; failure: string | null }>(
    'select id, kind, state, failure from private.transfers where payment_id = $1 order by kind',
    [pid],
  );
/**
 * Looks up the database's transfer IDs in the company's books and drops those that the company
 * doesn't know. An empty result therefore means that no request for this payment was recorded
 * there.
 */
const inBooks = async (pid: string) => {
  const ids = (await transfersOf(pid)).map(({ id }) => id);
  return ids.map((id) => company.books.get(id)).filter((one): one is Transfer => Boolean(one));
};

test('a payment goes from the payer’s own number to the payee’s wallet, with transfer IDs that were stored before sending', async () => {
  const [ada, ben] = [await newPayer(backend), await newPayer(backend)];
  await ben.client
    .from('wallet_profiles')
    .update({ momo_phone: '+237699000000', momo_network: 'orange' })
    .eq('user_id', ben.id);
  const pid = await make(ada, 'p2p', 1500, { payee: ben.id });
  // Creating a payment must not contact the company yet. The books are shared by all tests and
  // have to be empty here, so this test must stay the first one.
  assert.deepEqual([...company.books.keys()], []);
  assert.equal((await ask(ada, 'start', pid)).status, 'collecting');
  // A second start, such as a double tap, must change nothing. The single post expected below
  // proves that no second request was recorded.
  assert.equal((await ask(ada, 'start', pid)).status, 'collecting');
  const done = await until(ada, pid, 'completed');
  assert.deepEqual([done.test, done.amount, done.details], [false, 1500, { receipt: `MP${pid.slice(0, 8)}` }]);
  const [paid, received] = await inBooks(pid);
  // The deposit carries the payment's own ID, and its phone is the payer's number without the
  // first character, although make passes a fixed from_phone.
  assert.deepEqual(
    [paid!.id, paid!.way, paid!.amount, paid!.phone, paid!.posts],
    [pid, 'deposits', 1500, ada.phone.slice(1), 1],
  );
  // The payout follows the payee's wallet profile: its number, and the provider that belongs to
  // the network 'orange'.
  assert.deepEqual(
    [received!.way, received!.amount, received!.phone, received!.provider],
    ['payouts', 1500, '237699000000', 'ORANGE_CMR'],
  );
});

test('refused payments return a 4xx status with an error that the app knows, and failed ones cost nothing', async () => {
  const [ada, ben] = [await newPayer(backend), await newPayer(backend)];
  const pid = await make(ada, 'p2p', 1000, { payee: ben.id });
  // Ben is the payee, but only the payer may start the payment.
  assert.deepEqual(await ask(ben, 'start', pid), { refused: 403, error: 'not allowed' });
  await ada.client.rpc('wallet_freeze');
  assert.deepEqual(await ask(ada, 'start', pid), { refused: 400, error: 'wallet frozen' });
  await backend.db.system('update private.wallet_rules set frozen = false where user_id = $1', [ada.id]);
  assert.equal((await ask(ada, 'status', pid)).status, 'cancelled', 'it is no longer shown as in progress');

  // With `failed`, the company takes the request and the failure shows up while polling. With
  // `refused` further down, the start itself already returns 'failed'.
  company.resultOf = () => ({ failed: 'PAYMENT_NOT_APPROVED' });
  const unapproved = await make(ada, 'p2p', 1000, { payee: ben.id });
  await ask(ada, 'start', unapproved);
  const failed = await until(ada, unapproved, 'failed');
  assert.equal(failed.error, 'payment failed', 'the app would misread the company’s own error text');

  company.resultOf = () => ({ refused: 'PROVIDER_TEMPORARILY_UNAVAILABLE' });
  assert.equal((await ask(ada, 'start', await make(ada, 'p2p', 1001, { payee: ben.id }))).status, 'failed');
  company.resultOf = () => 'COMPLETED';
  // A missing key and a wrong key must end like a refusal: nothing was collected, so the payment
  // may fail at once.
  delete process.env.PAY_KEY;
  assert.equal((await ask(ada, 'start', await make(ada, 'p2p', 1002, { payee: ben.id }))).status, 'failed');
  process.env.PAY_KEY = 'expired-key';
  assert.equal((await ask(ada, 'start', await make(ada, 'p2p', 1003, { payee: ben.id }))).status, 'failed');
  await assert.rejects(make(ada, 'airtime', 500, { details: { phone: ada.phone, type: 'data' } }), /not on sale/);
});

test('a lost response neither fails a payment nor repeats it', async () => {
  const [ada, ben] = [await newPayer(backend), await newPayer(backend)];
  for (const fault of ['lost before', 'lost after', 'busy'] as const) {
    // Set.delete returns true only the first time, so the first POST of each way meets the fault
    // and its repetition goes through. GET requests never reach the delete and use up nothing.
    const broken = new Set(['deposits', 'payouts']);
    company.fault = (method, way) => (method === 'POST' && broken.delete(way) ? fault : undefined);
    const pid = await make(ada, 'p2p', 2000, { payee: ben.id, details: { note: fault } });
    assert.equal((await ask(ada, 'start', pid)).status, 'collecting');
    await until(ada, pid, 'completed');
    // Both faults must really have happened, or the checks would prove nothing about lost
    // responses.
    assert.equal(broken.size, 0);
    assert.deepEqual(
      (await inBooks(pid)).map(({ way, posts }) => `${posts} ${way}`),
      ['1 deposits', '1 payouts'],
    );
  }
});

test('a payment request that never reached the company fails after fifteen minutes, not earlier', async () => {
  const [ada, ben] = [await newPayer(backend), await newPayer(backend)];
  const pid = await make(ada, 'p2p', 2000, { payee: ben.id });
  company.fault = () => 'lost before';
  await ask(ada, 'start', pid);
  // The company can answer again, but it has no record of the deposit. Only the elapsed time may
  // now decide.
  company.fault = () => undefined;
  // After 2 minutes the request could still arrive, so the payment stays open. 2 + 14 = 16 minutes
  // are past the limit of fifteen.
  await pass(pid, '2 minutes');
  assert.equal((await ask(ada, 'status', pid)).status, 'collecting');
  await pass(pid, '14 minutes');
  assert.equal((await ask(ada, 'status', pid)).status, 'failed');
  assert.deepEqual(await inBooks(pid), [], 'the payer gets no late payment request');
});

test('collected money is paid out once an expired key of the company is replaced', async () => {
  const [ada, ben] = [await newPayer(backend), await newPayer(backend)];
  const pid = await make(ada, 'p2p', 2000, { payee: ben.id });
  await ask(ada, 'start', pid);
  // The key expires as soon as the deposit's status is requested, which is between collecting and
  // paying out. The payment has to wait in 'paying_out', since failing would lose money that was
  // already collected.
  company.fault = (method, way) => {
    if (method === 'GET' && way === 'deposits') process.env.PAY_KEY = 'expired-key';
    return undefined;
  };
  await until(ada, pid, 'paying_out');
  process.env.PAY_KEY = 'company-key';
  await until(ada, pid, 'completed');
  assert.deepEqual(
    (await inBooks(pid)).map(({ way, posts }) => `${posts} ${way}`),
    ['1 deposits', '1 payouts'],
  );
});

test('the scheduled job completes payments that the app no longer polls', async () => {
  const [ada, ben] = [await newPayer(backend), await newPayer(backend, { on: true })];
  const pid = await make(ada, 'p2p', 10_000, { payee: ben.id, protect: true, details: { what: 'A bag' } });
  await ask(ada, 'start', pid);
  // Runs the command that is stored for the scheduler, so the test covers the real job without
  // waiting for its schedule.
  const [job] = await backend.db.system<{ command: string }>(
    "select command from cron.job where jobname = 'move-payments'",
  );
  const runs = async (status: string) => {
    // Reads the status from the table, because asking the function would move the payment itself.
    // The job runs in every tenth round only, and the pauses leave time for its effects to arrive.
    for (let tries = 0; tries < 100; tries++) {
      const [row] = await backend.db.system('select status from public.payments where id = $1', [pid]);
      if (row!.status === status) return;
      await pass(pid);
      if (tries % 10 === 0) await backend.db.asOwner(job!.command);
      await new Promise((go) => setTimeout(go, 20));
    }
    throw new Error(`never ${status}`);
  };
  await runs('held');
  // Protected money is held until the release time, which is moved to now.
  await backend.db.system('update public.escrows set release_after = now() where payment_id = $1', [pid]);
  await runs('completed');
  // The payee receives 300 less than the payer paid, which is 3% of 10,000.
  assert.deepEqual(
    (await inBooks(pid)).map((one) => one.amount),
    [10_000, 9700],
  );
});

test('a failed payout waits for an admin and is paid only once', async () => {
  const [ada, ben, admin] = [await newPayer(backend), await newPayer(backend), await newPayer(backend)];
  await backend.db.system('insert into private.staff (user_id) values ($1)', [admin.id]);
  // Returns the error message or the resulting status, so that both outcomes can be compared in
  // the same way.
  const settle = async (who: Payer, name: string, pid: string, note = 'OM 77') => {
    const { data, error } = await who.client.rpc(name, { pid, note });
    return error?.message ?? data;
  };
  const books = async (pid: string) =>
    (
      await backend.db.system('select payout_ref, needs_hand, due from private.payment_books where payment_id = $1', [
        pid,
      ])
    )[0];
  // Brings a payment to the point where the deposit is complete and the payout has the given
  // result. resultOf stays set afterwards, so later polls meet the same company.
  const stuck = async (note: string, result: TransferResult) => {
    company.resultOf = ({ way }) => (way === 'payouts' ? result : 'COMPLETED');
    const pid = await make(ada, 'p2p', 3000, { payee: ben.id, details: { note } });
    await ask(ada, 'start', pid);
    await until(ada, pid, 'paying_out');
    await pass(pid);
    assert.equal(
      (await ask(ada, 'status', pid)).status,
      'paying_out',
      'the payment has not failed, because the money was collected',
    );
    return pid;
  };

  const failed = await stuck('failed', { failed: 'RECIPIENT_NOT_FOUND' });
  assert.deepEqual(await books(failed), { payout_ref: 'MANUAL', needs_hand: true, due: 3000 });
  assert.equal(await settle(ada, 'admin_payout_done', failed), 'not allowed');
  assert.equal(await settle(admin, 'admin_payout_done', failed, ' x '), 'a reference is needed');
  // Two admins act at the same moment, and one has to lose. Either may win, so the answers are
  // sorted: 'already settled' comes before 'completed' and 'refunded'.
  const both = [settle(admin, 'admin_payout_done', failed), settle(admin, 'admin_payout_refund', failed)];
  assert.deepEqual((await Promise.all(both)).sort().slice(0, 1), ['already settled']);

  const less = await make(ada, 'p2p', 3001, { payee: ben.id });
  await ask(ada, 'start', less);
  // The company collected 2900 instead of 3001. The payee isn't paid a partial amount; the payer
  // is owed the 2900 that really arrived.
  company.books.get(less)!.amount = 2900;
  await until(ada, less, 'refunding');
  const { needs_hand, due } = (await books(less))!;
  assert.deepEqual([needs_hand, due], [true, 2900]);
  // The payment is already being refunded, so confirming the transfer by hand ends it as
  // 'refunded', not 'completed'.
  assert.equal(await settle(admin, 'admin_payout_done', less), 'refunded');

  const refused = await stuck('refused', { refused: 'PAWAPAY_WALLET_OUT_OF_FUNDS' });
  assert.equal(await settle(admin, 'admin_payout_refund', refused), 'refunded');
  assert.equal((await books(refused))!.payout_ref, 'R:OM 77');
  assert.equal((await ask(ada, 'status', refused)).status, 'refunded');

  // The mobile operator is down. The company may still send the money until the payout is cancelled.
  const queued = await stuck('queued', 'ENQUEUED');
  assert.match(await settle(admin, 'admin_payout_done', queued), /still at the payment company/);
  // After more than a day and two further polls, the payout no longer counts as being with the
  // company, and paying by hand can't pay twice.
  await pass(queued, '25 hours');
  for (let twice = 0; twice < 2; twice++) {
    await ask(ada, 'status', queued);
    await pass(queued, '2 hours');
  }
  assert.equal(await settle(admin, 'admin_payout_done', queued), 'completed');

  company.resultOf = () => 'COMPLETED';
  // Airtime is handed to an admin even when the company completes everything, so its reference is
  // 'MANUAL' without a failed payout.
  const credit = await make(ada, 'airtime', 500, { details: { phone: ada.phone, operator: 'mtn', type: 'airtime' } });
  await ask(ada, 'start', credit);
  await until(ada, credit, 'paying_out');
  assert.equal((await books(credit))!.payout_ref, 'MANUAL');
});
