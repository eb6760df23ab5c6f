/** The wallet: loading the history of a user with many payments, and the rate at which payments start. */
import { randomUUID } from 'node:crypto';
import { startBackend } from '../backend/start.ts';
import { CLIENTS, perSecond, person } from './backend.ts';
import { medianTime, type Row } from './rows.ts';

const PAYMENTS = 200_000;
const RUNS = 101;
const PAGE = 60;

export async function benchMoney(): Promise<Row[]> {
  const backend = await startBackend({ jobs: false });
  const { db, url } = backend;
  try {
    // One person more than `CLIENTS`: the first receives the payments, and the others pay, one for
    // each client.
    const [shop, ...payers] = await Promise.all(Array.from({ length: CLIENTS + 1 }, (_, i) => person(url, i)));
    // Fills the tables directly, which is much faster than 200,000 calls. Even `n` pay the shop,
    // so it gets 100,000 payments, of which the 20,000 with `n` divisible by 10 have failed. Odd
    // `n` pay another stranger, and the offset of 7 keeps payer and payee different. At one minute
    // apart, the payments reach back about 139 days.
    await db.system(`do $$
    declare
      others uuid[] := array(select gen_random_uuid() from generate_series(1, 1000));
    begin
      insert into auth.users (id, email)
        select others[i], private.account_mail((237660000000 + i)::text) from generate_series(1, 1000) i;
      insert into public.profiles (id, phone, name) select id, private.account_phone(id), 'Somebody' from unnest(others) id;
      insert into public.wallet_profiles (user_id, momo_phone, momo_network)
        select id, phone, 'mtn' from public.profiles where id = '${shop!.id}';
      insert into public.payments (kind, status, amount, test, payer, payee, created_at)
        select 'p2p', case when n % 10 = 0 then 'failed' else 'completed' end, 500, true, others[1 + n % 1000],
          case when n % 2 = 0 then '${shop!.id}' else others[1 + (n + 7) % 1000] end, now() - n * interval '1 minute'
        from generate_series(1, ${PAYMENTS}) n;
      insert into private.payment_terms (payment_id) select id from public.payments;
    end $$`);
    // Refreshes the planner's statistics, which don't reflect the bulk insert yet. It is a
    // statement of its own because PostgreSQL refuses `vacuum` inside a transaction.
    await db.system('vacuum analyze');

    // `throwOnError` turns a failed call into an exception, so a quick error can't pass as a quick
    // answer.
    const history = () => shop!.client.rpc('my_payments', { lim: PAGE }).throwOnError();
    const { length } = (await history()).data as unknown[];
    // A shorter page would make the time look better than it is, so the benchmark stops instead.
    if (length !== PAGE) throw new Error(`my_payments gave ${length} rows instead of ${PAGE}`);
    // One payment takes two calls: the first creates it and gives its id, the second starts it.
    // The rate therefore covers both. `invoke` returns its error instead of throwing, so it is
    // thrown here.
    const pay = async ({ client }: (typeof payers)[number]) => {
      const wish = { pay_kind: 'p2p', amount: 50, payee: shop!.id, details: { note: randomUUID() } };
      const { data: id } = await client.rpc('pay_create', wish).throwOnError();
      const { error } = await client.functions.invoke('ruzu-pay', { body: { action: 'start', id } });
      if (error) throw error;
    };
    // The first call waits until the backend has built the function.
    await pay(payers[0]!);
    // The entries are evaluated in order, so the history is timed before the rate test adds its
    // payments.
    return [
      {
        name: `my_payments, ${PAYMENTS.toLocaleString('en')} payments`,
        value: await medianTime(RUNS, history),
        unit: 'ms',
      },
      { name: `payments begun, ${CLIENTS} clients`, value: await perSecond(payers, pay), unit: '/s' },
    ];
  } finally {
    // Runs after a failure too, so the backend doesn't outlive the benchmark.
    await backend.close();
  }
}
