/**
 * Stress test for live payments: users who tap twice, buyers and sellers who act on held money at the same time, a
 * payment company that loses responses, answers late or can't pay out, and backends that are killed and restarted. At
 * the end the company's records and ours must match exactly. MONEY_SEEDS=50 runs 50 rounds instead of 3.
 */
import assert from 'node:assert/strict';
import { spawn } from 'node:child_process';
import { randomUUID } from 'node:crypto';
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { test } from 'node:test';
import { fileURLToPath } from 'node:url';
import { startBackend } from '../../backend/start';
import { type TestBackend, testBackend } from '../backend/harness';
import { Company, newPayer, type Payer } from './liveMoney';

/**
 * An unset or empty variable gives three rounds. Rounds count up from seed 1, so the value is also
 * the last seed: to reach a failing seed 7 again, set at least 7.
 */
const SEEDS = Number(process.env.MONEY_SEEDS || 3);
const SCENARIOS = 300;
/**
 * The counter in `runScenarios` runs from 299 down to 0, so a restart falls at 150 and at 0, which
 * makes two per round.
 */
const SCENARIOS_PER_CRASH = 150;
const PEOPLE = 30;
const SHOPS = 6;
/** Number of people with a low daily limit. */
const LIMITED_PEOPLE = 12;

const sleep = (ms: number) => new Promise((go) => setTimeout(go, ms));

/** A seeded random number generator. */
function createRandom(seed: number) {
  // The multiplication sets the starting states of neighbouring seeds apart: seed 1 starts at
  // 7919, seed 2 at 15838.
  let state = seed * 7919;
  const next = () => {
    // `| 0` wraps the sum to a signed 32-bit integer. Without it the state would keep growing and
    // lose its low bits once it passed 2 ** 53.
    state = (state + 0x6d2b79f5) | 0;
    let mixed = Math.imul(state ^ (state >>> 15), 1 | state);
    mixed = (mixed + Math.imul(mixed ^ (mixed >>> 7), 61 | mixed)) ^ mixed;
    // `>>> 0` makes the number unsigned, so the quotient is at least 0 and always below 1.
    // `upTo(3)` can therefore give 0, 1 or 2 but not 3, and `pick` stays within any list that
    // isn't empty.
    return ((mixed ^ (mixed >>> 14)) >>> 0) / 2 ** 32;
  };
  return {
    chance: (part: number) => next() < part,
    upTo: (most: number) => Math.floor(next() * most),
    pick: <T>(list: readonly T[]): T => list[Math.floor(next() * list.length)]!,
  };
}
type Random = ReturnType<typeof createRandom>;

/** Several backends on one database. Some of them are always running. */
class Servers {
  /**
   * Maps the address of each backend that is ready to a function that kills it and resolves once
   * the process has exited. The map keeps insertion order, so the first entry is the oldest.
   */
  private running = new Map<string, () => Promise<unknown>>();
  private turn = 0;
  constructor(
    private database: string,
    private folder: string,
  ) {}

  /** Starts this file as a separate process, which runs a backend. */
  async start() {
    // The child finds STRESS_DATABASE in its environment and takes the backend branch at the end
    // of this file instead of registering the test. It also inherits PAY_URL and PAY_KEY, which
    // must be set before the first start. NODE_TEST_CONTEXT belongs to Node's test runner, and an
    // undefined value keeps it out of the child.
    const child = spawn(process.execPath, [fileURLToPath(import.meta.url)], {
      env: { ...process.env, NODE_TEST_CONTEXT: undefined, STRESS_DATABASE: this.database, STRESS_FOLDER: this.folder },
    });
    // From the start, because a backend can also end by itself before it is killed.
    const ended = new Promise((resolve) => child.on('exit', resolve));
    // Keeps only the latest piece of error output, for the message below. Reading the stream also
    // prevents a full pipe from blocking the child.
    let output = '';
    child.stderr.on('data', (text) => {
      output = String(text);
    });
    // Settles on whichever comes first, the ready line or the exit. When a backend is killed
    // later, the call to `reject` has no effect, because the promise is already resolved.
    const url = await new Promise<string>((resolve, reject) => {
      child.stdout.on('data', (text) => resolve(/ready (\S+)/.exec(String(text))![1]!));
      ended.then(() => reject(new Error(`A backend did not start: ${output}`)));
    });
    // Registered only after the ready line, so `post` doesn't choose a backend that is still
    // starting.
    this.running.set(url, () => {
      child.kill('SIGKILL');
      return ended;
    });
  }
  /** Kills the oldest backend without a clean shutdown. */
  async kill() {
    const [url, kill] = [...this.running][0]!;
    // Removed before the kill, with no await in between. New requests avoid the dying backend, and
    // two overlapping calls can't pick the same one.
    this.running.delete(url);
    await kill();
  }
  /**
   * One backend fewer is running until the new one is ready. Two replacements can overlap in a
   * round, so three backends are needed for at least one to keep answering.
   */
  async replace() {
    await this.kill();
    await this.start();
  }
  async end() {
    while (this.running.size) await this.kill();
  }

  /** Sends a request to one of the backends. Resolves to null when the response is lost. */
  async post(path: string, token: string, body: object) {
    const urls = [...this.running.keys()];
    try {
      // Takes the backends in turn: with three running, turn 4 goes to index 1. The list is read
      // anew for each request because replacements change it.
      const response = await fetch(`${urls[this.turn++ % urls.length]}/${path}`, {
        method: 'POST',
        headers: { 'content-type': 'application/json', authorization: `Bearer ${token}` },
        body: JSON.stringify(body),
      });
      // A body that isn't JSON becomes null, while `ok` and the status are kept.
      return { ok: response.ok, status: response.status, body: (await response.json().catch(() => null)) as unknown };
    } catch {
      // Says only that no answer came. The backend may have done the work before it died, so
      // callers must not take null for a refusal.
      return null;
    }
  }
}

/** Expected error messages. Any other error fails the test, above all a deadlock. */
const EXPECTED =
  /^(daily limit|over your limit|code used|bad code|order cannot be paid|in progress|not held|not allowed|already settled|still at the payment)/;

/**
 * Each round creates its own instance with new users, while the database and the backends are
 * shared by all rounds. Scenarios only collect unexpected errors here; the test checks them after
 * the round, followed by the audit.
 */
class StressTest {
  private people: Payer[] = [];
  private shops: (Payer & { product: string })[] = [];
  private admin!: Payer;
  /**
   * Restarts are collected rather than awaited where they begin, so that payments go on during a
   * crash.
   */
  private restarts: Promise<void>[] = [];
  readonly unexpected: string[] = [];
  constructor(
    private backend: TestBackend,
    private servers: Servers,
    private random: Random,
  ) {}

  /**
   * Resolves to null for a lost response as well as for a refusal, so scenarios simply stop or go
   * on without the value.
   */
  private async request(person: Payer, path: string, body: object) {
    const answer = await this.servers.post(path, person.token, body);
    if (!answer) return null;
    if (answer.ok) return answer.body;
    const { message, error } = answer.body as { message?: string; error?: string };
    // An answer with neither text is compared as an empty string, which the pattern doesn't match,
    // so it is recorded too.
    if (!EXPECTED.test(message ?? error ?? '')) this.unexpected.push(`${answer.status} ${path}: ${message ?? error}`);
    return null;
  }
  private call = (person: Payer, name: string, args: object) => this.request(person, `rest/v1/rpc/${name}`, args);
  private act = (person: Payer, action: string, id: string) =>
    this.request(person, 'functions/v1/ruzu-pay', { action, id }) as Promise<{ status: string } | null>;

  async createUsers() {
    for (let i = 0; i < PEOPLE; i++) this.people.push(await newPayer(this.backend));
    for (let i = 0; i < SHOPS; i++) {
      const shop = await newPayer(this.backend, { on: true });
      // The price must stay equal to the 15 000 per piece with which `runScenario` computes the
      // amount of an order.
      const [product] = await this.backend.db.system<{ id: string }>(
        "insert into public.products (owner, name, price) values ($1, 'Shoes', 15000) returning id",
        [shop.id],
      );
      this.shops.push({ ...shop, product: product!.id });
    }
    this.admin = await newPayer(this.backend);
    await this.backend.db.system('insert into private.staff (user_id) values ($1)', [this.admin.id]);
    // Only the first 12 people get limits. The scenario with parallel payments picks its payer
    // from the same slice.
    for (const limited of this.people.slice(0, LIMITED_PEOPLE)) {
      await this.call(limited, 'wallet_set_limits', { p_per: 40_000, p_daily: 150_000 });
    }
  }

  /** Makes a payment, sometimes with a double tap, and polls its status for a while like the app does. */
  private async pay(payer: Payer, name: string, args: object): Promise<string | null> {
    // `Array.from` starts both calls before either is awaited, so the taps really overlap. They
    // carry the same arguments, including any `mid` or note.
    const taps = Array.from({ length: this.random.chance(0.4) ? 2 : 1 }, () => this.call(payer, name, args));
    // Taps that were answered with the same id are merged, and nulls are dropped. If the taps led
    // to two payments, both are started below.
    const ids = [...new Set(await Promise.all(taps))].filter((id): id is string => typeof id === 'string');
    // In about 30% of cases each id is started twice at the same moment, as if the start button
    // were tapped twice as well.
    const again = this.random.chance(0.3) ? ids : [];
    await Promise.all([...ids, ...again].map((id) => this.act(payer, 'start', id)));
    const id = ids[0];
    if (!id) return null;
    // Polls at most twice and often not at all, so some payments are left behind while still under
    // way. A lost answer has no status and just uses up one poll.
    for (let polls = this.random.upTo(3); polls > 0; polls--) {
      const payment = await this.act(payer, 'status', id);
      if (['completed', 'held', 'failed', 'refunded'].includes(payment?.status ?? '')) break;
      await sleep(50);
    }
    return id;
  }

  /** Buyer, seller and an admin decide about held money at the same time. */
  private async decide(id: string, buyer: Payer, shop: Payer) {
    // Functions rather than promises, because a request would otherwise be sent before the filter
    // below has chosen.
    const acts = [
      () => this.act(buyer, 'release', id),
      () => this.act(shop, 'refund', id),
      () => this.act(this.admin, this.random.pick(['release', 'refund']), id),
      () => this.call(this.random.pick([buyer, shop]), 'escrow_dispute', { pid: id, reason: 'It is broken' }),
    ];
    // Each act has a chance of 40%, so on average 1.6 of the four collide. In about 13% of cases
    // (0.6 ** 4) nobody acts and the money can stay held, which the audit needs to find.
    await Promise.all(acts.filter(() => this.random.chance(0.4)).map((act) => act()));
  }

  /** Makes one random kind of payment, while its parties act on it at the same time. */
  private async runScenario() {
    const { random } = this;
    const [payer, other, shop] = [random.pick(this.people), random.pick(this.people), random.pick(this.shops)];
    // From 50 to 60 049, which lies on both sides of the 40 000 that limited people set as
    // `p_per`.
    const amount = 50 + random.upTo(60_000);
    const details = { note: randomUUID() };
    // The values are 0 to 6. The first two share a branch, so plain payments between people make
    // up two in seven.
    switch (random.upTo(7)) {
      case 0:
      case 1:
        // Both were picked from the same list, so they can be the same person. Then this scenario
        // does nothing.
        if (payer !== other) {
          await this.pay(payer, 'pay_create', { pay_kind: 'p2p', amount, payee: other.id, details, mid: randomUUID() });
        }
        return;
      case 2: {
        const payment = { pay_kind: 'p2p', amount, payee: shop.id, details, protect: true };
        const id = await this.pay(payer, 'pay_create', payment);
        if (id) await this.decide(id, payer, shop);
        return;
      }
      case 3: {
        const lines = [{ product: shop.product, qty: 1 + random.upTo(3) }];
        const oid = await this.call(payer, 'order_place', { seller_id: shop.id, lines, note: details.note });
        if (!oid) return;
        // Two pieces give 30 000. The same object is used for both `pay_create` calls, so the
        // second one asks again for an order that may be paid or cancelled by then.
        const payment = { pay_kind: 'order', amount: lines[0]!.qty * 15_000, oid };
        // Buyer or seller cancels the order while it is being paid.
        const id = await this.call(payer, 'pay_create', payment);
        if (typeof id !== 'string') return;
        const end = random.pick([
          () => this.call(payer, 'order_update', { oid, next: 'cancelled' }),
          () => this.call(shop, 'order_update', { oid, next: 'declined' }),
        ]);
        // Starting the payment races with the end of the order in half of the cases. Otherwise the
        // second element is `false`, which `Promise.all` passes through.
        await Promise.all([this.act(payer, 'start', id), random.chance(0.5) && end()]);
        await this.pay(payer, 'pay_create', payment);
        await this.decide(id, payer, shop);
        return;
      }
      case 4: {
        const pc = await this.call(shop, 'pay_code_sale', { p_amount: amount });
        if (!pc) return;
        const payment = { pay_kind: 'p2p', amount, payee: shop.id, details: { pc } };
        // Up to three people use one sale code at the same time, each perhaps with a double tap.
        // The audit checks that the code served only once.
        await Promise.all([payer, other, random.pick(this.people)].map((one) => this.pay(one, 'pay_create', payment)));
        return;
      }
      case 5: {
        // Parallel payments that together exceed the daily limit.
        const limited = random.pick(this.people.slice(0, LIMITED_PEOPLE));
        // Each payment is below the 40 000 per payment, but six shops make 228 000 against a daily
        // limit of 150 000. Three fit (114 000), and a fourth would reach 152 000.
        const payments = this.shops.map(({ id }) => ({ pay_kind: 'p2p', amount: 38_000, payee: id, protect: true }));
        const ids = await Promise.all(payments.map((payment) => this.call(limited, 'pay_create', payment)));
        await Promise.all(ids.map((id) => typeof id === 'string' && this.act(limited, 'start', id)));
        return;
      }
      default: {
        // Padding keeps the length constant: 42 becomes 00042, which gives +237699900042.
        const phone = `+2376999${String(random.upTo(100_000)).padStart(5, '0')}`;
        const credit = { pay_kind: 'airtime', amount, details: { phone, operator: 'mtn', type: 'airtime' } };
        await this.pay(payer, 'pay_create', credit);
      }
    }
  }

  /** Two admins settle failed payouts by hand at the same time. */
  private async settleByHand() {
    const rows = await this.backend.db.system<{ pid: string }>(
      "select payment_id as pid from private.transfers where state = 'by_hand' limit 10",
    );
    // About half of the rows are left alone. Some must still be waiting at the end, because the
    // audit requires that sum to be above zero.
    for (const { pid } of rows.filter(() => this.random.chance(0.5))) {
      // The first call confirms the payout, and the second confirms it again or refunds it. Both
      // are sent together, and the audit fails if two outgoing transfers of one payment are done.
      const ways = ['admin_payout_done', this.random.pick(['admin_payout_done', 'admin_payout_refund'])];
      await Promise.all(ways.map((name) => this.call(this.admin, name, { pid, note: 'MP 123' })));
    }
  }

  /** Runs all scenarios, 30 at a time, while backends crash, transfers are retried and admins settle payouts. */
  async runScenarios() {
    let left = SCENARIOS;
    let isOver = false;
    // Waits for each run to finish before the next pause, so a task never overlaps with itself. It
    // ends only after `isOver` is set.
    const every = async (ms: number, work: () => Promise<unknown>) => {
      while (!isOver) {
        await sleep(ms);
        await work();
      }
    };
    // The update skips locked rows, so it doesn't wait for transfers that a backend is working on.
    const others = [
      // Retries are due 30 times faster than in real time.
      every(50, () =>
        this.backend.db.system(`update private.transfers set next_at = next_at - interval '1500 ms' where id in (
          select id from private.transfers where state = 'open' for no key update skip locked)`),
      ),
      every(200, () => this.servers.post('functions/v1/ruzu-pay', '', {})),
      every(300, () => this.settleByHand()),
    ];
    await Promise.all(
      Array.from({ length: 30 }, async () => {
        // All 30 workers share the counter. Checking and lowering it happens in one step without
        // an await, so no scenario is run twice or left out.
        while (left-- > 0) {
          if (left % SCENARIOS_PER_CRASH === 0) this.restarts.push(this.servers.replace());
          await this.runScenario();
        }
      }),
    );
    // Must come before the await below, or the loops would never end. Waiting for the restarts
    // gives the next round its full set of backends.
    isOver = true;
    await Promise.all([...others, ...this.restarts]);
  }

  /** Releases one held payment. On a busy machine, all earlier attempts may have come before the money was held. */
  async releaseOne() {
    for (const payer of this.people) {
      const held = await this.backend.db.system<{ id: string }>(
        "select id from public.payments where payer = $1 and status = 'held'",
        [payer.id],
      );
      for (const { id } of held) {
        const payment = await this.act(payer, 'release', id);
        // A lost answer or an unchanged status leads on to the next payment. It stops after one
        // success, because the audit also needs money that is still held.
        if (payment && payment.status !== 'held') return;
      }
    }
    throw new Error('No held payment could be released');
  }

  /** Simulates hours without new payments, until all transfers are complete. */
  async completeTransfers() {
    for (let round = 0; round < 40; round++) {
      const [open] = await this.backend.db.system(
        "select count(*) as count from private.transfers where state = 'open'",
      );
      // Transfers in the state `by_hand` don't count as open, so payouts that wait for an admin
      // don't keep this loop going.
      if (!open!.count) return;
      // Makes each open transfer due now and two hours older. Forty rounds amount to 80 simulated
      // hours.
      await this.backend.db.system(`update private.transfers set next_at = now(), since = since - interval '2 hours',
        sent_at = sent_at - interval '2 hours' where state = 'open'`);
      await this.servers.post('functions/v1/ruzu-pay', '', {});
      // The function goes on after its answer.
      for (let isDue = true, tries = 0; isDue && tries < 100; tries++) {
        await sleep(50);
        // Only the number of rows matters, so the query selects no columns. After 100 tries, about
        // five seconds, the next round begins even if something is still due.
        isDue = (await this.backend.db.system('select from unnest(public.pay_due())')).length > 0;
      }
    }
    throw new Error('Some payments never come to an end');
  }
}

/** Compares our records with those of the company and checks that nothing impossible is in them. */
async function audit({ db }: TestBackend, company: Company) {
  // Transfers that an admin settled have `settled_by` set and are left out, because the company
  // has no completed entry for them.
  const ours = await db.system<{ id: string; kind: string; amount: number; phone: string }>(
    "select id, kind, amount, phone from private.transfers where state = 'done' and settled_by is null",
  );
  // One line of text per transfer makes both lists sortable, so they can be compared whatever
  // order they were stored in.
  const entry = (id: string, way: string, amount: number, phone: string) => `${id} ${way} ${amount} ${phone}`;
  const theirs = [...company.books.values()].filter(({ status }) => status === 'COMPLETED');
  // Payouts to sellers and refunds are both payouts to the company. `slice(1)` drops the leading
  // plus sign, which the company's numbers lack. A transfer that only one side knows, or knows
  // twice, makes the lists differ.
  assert.deepEqual(
    ours.map((t) => entry(t.id, t.kind === 'collect' ? 'deposits' : 'payouts', t.amount, t.phone.slice(1))).sort(),
    theirs.map((t) => entry(t.id, t.way, t.amount, t.phone)).sort(),
  );

  const [sums] = await db.system<Record<string, number>>(`
    select (select sum(amount) from private.transfers where kind = 'collect' and state = 'done') as collected,
      (select sum(amount) from private.transfers where kind = 'pay' and state = 'done') as paid,
      (select sum(amount) from private.transfers where kind = 'refund' and state = 'done') as refunded,
      (select sum(amount) from public.payments where status = 'held') as held,
      (select sum(p.amount) from public.payments p join private.transfers t on t.payment_id = p.id where t.state = 'by_hand') as waiting,
      (select sum(t.fee) from public.payments p join private.payment_terms t on t.payment_id = p.id where p.status = 'completed') as fees`);
  const { collected, paid, refunded, held, waiting, fees } = sums!;
  // A sum over no rows is null and fails here as well. This shows that the round really reached
  // each outcome, since the balance below would also hold for an empty database.
  for (const [name, sum] of Object.entries(sums!)) assert.ok(sum > 0, `nothing was ${name}`);
  // Whatever came in must have gone out, be held, wait for an admin or be a fee. A completed
  // payment of 10 000 with a fee of 200 must show 10 000 collected and 9800 paid.
  assert.equal(collected, paid! + refunded! + held! + waiting! + fees!);

  // Each query selects violations, so the right result is no rows. A refunded payment frees its
  // sale code and its share of the daily limit, but its order may not be paid again. The deadlock
  // counter comes from PostgreSQL itself and so includes deadlocks whose error was lost with the
  // response.
  const never = {
    'a payment that left twice': `select payment_id from private.transfers where kind <> 'collect' and state = 'done'
      group by payment_id having count(*) > 1`,
    'a limit that was passed': `select p.payer from public.payments p join private.wallet_rules w on w.user_id = p.payer
      where p.status not in ('created', 'cancelled', 'failed', 'refunded')
      group by p.payer, w.daily_limit, (p.created_at at time zone 'Africa/Douala')::date having sum(p.amount) > w.daily_limit`,
    'a sale code that served twice': `select p.details ->> 'pc' from public.payments p where p.details ? 'pc'
      and p.status not in ('created', 'cancelled', 'failed', 'refunded') group by 1 having count(*) > 1`,
    'an order that was paid twice': `select order_id from public.payments where order_id is not null
      and status not in ('created', 'cancelled', 'failed') group by order_id having count(*) > 1`,
    'an order at odds with its payment': `select o.id from public.orders o left join public.payments p on p.order_id = o.id
      and p.status not in ('created', 'cancelled', 'failed')
      where o.paid <> (p.id is not null) or (o.status in ('cancelled', 'declined') and p.status in ('held', 'paying_out', 'completed'))`,
    'a deadlock': 'select deadlocks from pg_stat_database where datname = current_database() and deadlocks > 0',
  };
  for (const [what, query] of Object.entries(never)) assert.deepEqual(await db.system(query), [], `There was ${what}`);
  const [count] = await db.system(
    "select count(*) as asked, count(*) filter (where status <> 'created') as begun from public.payments",
  );
  return JSON.stringify({ ...count, ...sums });
}

if (process.env.STRESS_DATABASE) {
  const { url } = await startBackend({
    postgres: process.env.STRESS_DATABASE,
    data: process.env.STRESS_FOLDER,
    jobs: false,
    testMode: false,
  });
  // The pipe ends when the test process is gone, so a backend doesn't outlive it even if the
  // cleanup never ran. `resume` is needed because `end` fires only on a stream that is being read.
  process.stdin.on('end', () => process.exit()).resume();
  process.stdout.write(`ready ${url}\n`);
} else {
  // Either `false`, which runs the test, or the text that the runner shows as the reason for
  // skipping.
  const skip = process.env.DATABASE !== 'postgres' && 'it takes a server with several connections: DATABASE=postgres';
  test('after parallel payments, faults and crashes the books match to the franc', { skip }, async (t) => {
    const folder = mkdtempSync(join(tmpdir(), 'ruzuvavi-stress-'));
    t.after(() => rmSync(folder, { recursive: true, force: true }));
    const company = new Company();
    await company.start();
    t.after(() => company.close());
    // Set before any backend starts, because a child process copies the environment at that
    // moment.
    Object.assign(process.env, { PAY_URL: company.url, PAY_KEY: 'company-key' });
    const backend = await testBackend({ data: folder, functions: 'none' });
    const servers = new Servers(backend.postgres!, folder);
    // In this order: backends crash when their database stops.
    t.after(async () => {
      await servers.end();
      await backend.close();
    });
    await backend.db.system("update public.app_config set value = 'live' where key = 'payments_mode'");
    for (let i = 0; i < 3; i++) await servers.start();

    for (let seed = 1; seed <= SEEDS; seed++) {
      // Scenarios and the company draw from the same generator in whatever order they happen to
      // run. A seed therefore repeats the sequence of numbers, but not exactly which scenario gets
      // which.
      const random = createRandom(seed);
      const stress = new StressTest(backend, servers, random);
      await stress.createUsers();
      company.fault = () =>
        random.chance(0.15) ? random.pick(['lost before', 'lost after', 'busy'] as const) : undefined;
      company.delay = () => 1 + random.upTo(4);
      company.lag = () => (random.chance(0.1) ? 1 + random.upTo(2) : 0);
      // 88% succeed. Of the payouts, 3.6% stay queued (0.12 × 0.3) and 8.4% are refused or fail;
      // of the deposits, 12% are refused or fail. This stays in force after the scenarios, so late
      // payouts can fail too.
      company.resultOf = ({ way }) => {
        if (!random.chance(0.12)) return 'COMPLETED';
        if (way === 'payouts' && random.chance(0.3)) return 'ENQUEUED';
        return random.pick([{ refused: 'AMOUNT_OUT_OF_BOUNDS' }, { failed: 'UNSPECIFIED_FAILURE' }]);
      };
      const started = Date.now();
      await stress.runScenarios();
      // From now on the company loses no responses and knows all its transfers.
      Object.assign(company, { fault: () => undefined, lag: () => 0 });
      company.endAll();
      await stress.completeTransfers();
      await stress.releaseOne();
      // The release can open a new transfer, which has to end before the books are compared.
      await stress.completeTransfers();
      company.endAll();
      // Checked before the audit, so that an unexpected error is reported with its own text. The
      // audit then covers the whole database, including earlier rounds.
      assert.deepEqual(stress.unexpected, [], `seed ${seed}`);
      t.diagnostic(`seed ${seed}, ${Date.now() - started} ms: ${await audit(backend, company)}`);
    }
  });
}
