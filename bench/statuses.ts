/** The Discover tab of a user with many friends, whose statuses all load in one request. */
import { randomUUID } from 'node:crypto';
import { startBackend } from '../backend/start.ts';
import { person } from './backend.ts';
import { medianTime, type Row } from './rows.ts';

const POSTERS = 200;
const EACH = 3;

/**
 * Measures two requests against a database filled by hand: reading a feed of 600 statuses, and
 * writing the audience of one new status with 200 rows.
 */
export async function benchStatuses(): Promise<Row[]> {
  const backend = await startBackend({ jobs: false });
  const { db, url } = backend;
  try {
    const { client, id } = await person(url, 0);
    // The body has the form of an encrypted status with a wrapped key for the measured user, but
    // filler letters as content. It contains no single quote, so it can stand inside the SQL
    // string below.
    const body = `e2e1:${JSON.stringify({ v: 1, s: 'k'.repeat(16), n: 'n'.repeat(16), c: 'c'.repeat(200), k: { [id]: ['k', 'n', 'w'.repeat(64)] } })}`;
    // `substr(email, 7)` cuts off the six letters of "poster": `poster12` gives 12, then 1000012,
    // and the phone number +237671000012. So the numbers are unique.
    await db.system(`with people as (
        insert into auth.users (id, email) select gen_random_uuid(), 'poster' || i from generate_series(1, ${POSTERS}) i
        returning id, email
      ), profiles as (
        insert into public.profiles (id, phone, name)
          select id, '+23767' || (1000000 + substr(email, 7)::integer), email from people returning id
      )
      select count(*) from profiles`);
    // This trigger requires a signed-in user.
    await db.system('alter table public.status_audience disable trigger before_status_audience');
    // The cross join gives 200 × 3 = 600 statuses, each with one audience row for the measured
    // user.
    await db.system(`with posted as (
        insert into public.statuses (id, user_id, kind, body)
          select gen_random_uuid(), u.id, 'text', '${body}'
          from auth.users u, generate_series(1, ${EACH}) where u.email like 'poster%' returning id
      )
      insert into public.status_audience (status_id, user_id) select posted.id, '${id}' from posted`);
    // It must be on again before the timed insert below, so that its cost is part of the
    // measurement.
    await db.system('alter table public.status_audience enable trigger before_status_audience');
    // After such a bulk insert, the planner needs fresh statistics to choose realistic plans.
    await db.system('vacuum analyze');
    const { data } = await client.rpc('status_feed').throwOnError();
    // A feed that was cut short would give a time that looks too good.
    if ((data as unknown[]).length !== POSTERS * EACH) throw new Error('The feed is not whole');
    const feed = await medianTime(21, () => client.rpc('status_feed').throwOnError());

    const status = randomUUID();
    await client.from('statuses').insert({ id: status, kind: 'text', body }).throwOnError();
    const people = await db.system<{ id: string }>(`select id from auth.users where email like 'poster%'`);
    const rows = people.map((one) => ({ status_id: status, user_id: one.id }));
    // Building the rows is not timed. The clock is read again right after the insert, while the
    // result is put together.
    const started = performance.now();
    await client.from('status_audience').insert(rows).throwOnError();
    return [
      { name: `feed of ${POSTERS} posters, ${EACH} statuses each`, value: feed, unit: 'ms' },
      { name: `audience of ${POSTERS} written`, value: performance.now() - started, unit: 'ms' },
    ];
  } finally {
    await backend.close();
  }
}
