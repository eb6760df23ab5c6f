/**
 * What one message costs the live feed of a hosted project. The service checks each changed row for every open app, one
 * after another: it compares the row with the filter of each subscription, and then looks the row up with the role and the
 * claims of its subscriber. The embedded backend asks once for all of them, so only this benchmark shows that cost.
 */
import { randomUUID } from 'node:crypto';
import type { Claims, Database, RowChange } from '../backend/db/types.ts';
import { readFilter } from '../backend/realtime/filters.ts';
import { testBackend } from '../tests/backend/harness.ts';
import type { Row } from './rows.ts';
import { appSubscriptions, type Subscription } from './subscriptions.ts';

const ONLINE = [100, 400, 1000];
const CHATS_EACH = 20;
const MESSAGES = 12;

const SETUP = [
  'create schema bench',
  'create unlogged table bench.subscriptions (person integer, target regclass, event text, conditions jsonb, claims jsonb)',
  `create function bench.holds(value text, type text, test text) returns boolean language plpgsql stable as $$
  declare
    answer boolean;
  begin
    execute format('select %L::%s %s', value, type, test) into answer;
    return answer;
  end $$`,
  `create function bench.fits(columns jsonb, conditions jsonb) returns boolean language sql stable as $$
    select coalesce(bool_and(coalesce(bench.holds(c ->> 'value', c ->> 'type', asked ->> 'test'), false)), true)
    from jsonb_array_elements(conditions) asked join jsonb_array_elements(columns) c on c ->> 'name' = asked ->> 'column'
  $$`,
  `create function bench.check_change(changed regclass, type text, record jsonb, online integer) returns integer
  language plpgsql as $$
  declare
    columns jsonb := (
      select jsonb_agg(jsonb_build_object('name', attname, 'type', atttypid::regtype, 'value', record ->> attname::text))
      from pg_attribute where attrelid = changed and attnum > 0 and not attisdropped);
    one bench.subscriptions;
    sees boolean;
    hearers integer := 0;
  begin
    execute format('prepare looked_up as select exists (select from %s where id = %L)', changed, record ->> 'id');
    for one in select * from bench.subscriptions s
      where s.target = changed and s.event in ('*', type) and s.person <= online and bench.fits(columns, s.conditions) loop
      perform set_config('role', 'authenticated', true), set_config('request.jwt.claims', one.claims::text, true);
      execute 'execute looked_up' into sees;
      hearers := hearers + sees::integer;
    end loop;
    perform set_config('role', 'none', true);
    deallocate looked_up;
    return hearers;
  end $$`,
  // Other programs on the machine don't count.
  `create function bench.processor_ms() returns numeric language sql volatile as $$
    select split_part(pg_read_file('/proc/self/schedstat'), ' ', 1)::numeric / 1000000
  $$`,
  `create function bench.cost(changes jsonb, online integer) returns table (ms numeric, hearers integer)
  language plpgsql set jit = off as $$
  declare
    started numeric := bench.processor_ms();
  begin
    select sum(bench.check_change((c ->> 'table')::regclass, c ->> 'type', c -> 'record', online)) into hearers
      from jsonb_array_elements(changes) c;
    ms := bench.processor_ms() - started;
    return next;
  end $$`,
  `create table bench.people as select place, gen_random_uuid() as id, gen_random_uuid() as session
    from generate_series(1, ${Math.max(...ONLINE)}) place`,
  "insert into auth.users (id, email) select id, private.account_mail('+2376' || (50000000 + place)) from bench.people",
  'insert into auth.sessions (id, user_id) select session, id from bench.people',
  `insert into public.profiles (id, phone, name) select id, '+2376' || (50000000 + place), 'Person ' || place from bench.people`,
  `select private.open_chat('direct', array[least(a.id, b.id), greatest(a.id, b.id)]) from bench.people a
    join bench.people b on b.place between a.place + 1 and a.place + ${CHATS_EACH / 2}`,
  // Everybody has one of their chats open.
  'alter table bench.people add chat uuid',
  `update bench.people p set chat = (select m.conversation_id from public.conversation_members m
    where m.user_id = p.id order by m.conversation_id limit 1)`,
  'analyze',
];

const TESTS: Record<string, string> = { eq: '=', neq: '<>', lt: '<', lte: '<=', gt: '>', gte: '>=' };
const text = (value: string) => `'${value.replaceAll("'", "''")}'`;

async function subscribe(db: Database, subscriptions: readonly Subscription[]) {
  for (const { event, table, filter = '' } of subscriptions) {
    const conditions = readFilter(filter)!.map(({ column, operator, not, values }) => {
      const list = values.map(text);
      const test = operator === 'in' ? `${not ? 'not ' : ''}in (${list})` : `${TESTS[operator]} ${list[0]}`;
      return { column, test };
    });
    await db.system(
      `insert into bench.subscriptions select place, ('public.' || $1::text)::regclass, $2,
        replace(replace($3, '<me>', id::text), '<chat>', chat::text)::jsonb,
        jsonb_build_object('role', 'authenticated', 'sub', id, 'session_id', session)
      from bench.people`,
      [table, event, JSON.stringify(conditions)],
    );
  }
  await db.system('analyze bench.subscriptions');
}

/** Returns all row changes of `work`. */
async function changesOf(db: Database, work: () => Promise<unknown>): Promise<RowChange[]> {
  const changes: RowChange[] = [];
  const last = randomUUID();
  const arrived = new Promise<void>((resolve) => {
    const stop = db.onChanges((more) => {
      changes.push(...more);
      if (!more.some(({ record }) => record.id === last)) return;
      stop();
      resolve();
    });
  });
  await work();
  await db.system("insert into public.chat_signals (id, what) values ($1, 'profile')", [last]);
  await arrived;
  return changes.slice(0, -1);
}

/** A text that arrives and is then read. */
async function sendOne(db: Database, chat: string, writer: Claims, reader: Claims) {
  const id = randomUUID();
  await db.asCaller(
    writer,
    `insert into public.messages (id, conversation_id, body) values ('${id}', '${chat}', 'Hello')`,
  );
  await db.asCaller(reader, 'select public.mark_delivered()');
  await db.asCaller(reader, `select public.mark_read_upto('${chat}', clock_timestamp(), alone => true)`);
}

export async function benchFeed(): Promise<Row[]> {
  const subscriptions = await appSubscriptions();
  process.env.DATABASE = 'postgres';
  const backend = await testBackend({ functions: 'none' });
  delete process.env.DATABASE;
  const { db } = backend;
  try {
    await changesOf(db, async () => {
      for (const statement of SETUP) await db.system(statement);
    });
    await subscribe(db, subscriptions);
    const [pair] = await db.system<{ chat: string; writer: Claims; reader: Claims }>(`
      select c.id as chat, jsonb_build_object('role', 'authenticated', 'sub', a.id, 'session_id', a.session) as writer,
        jsonb_build_object('role', 'authenticated', 'sub', b.id, 'session_id', b.session) as reader
      from bench.people a join bench.people b on b.place = 2
      join public.conversations c on c.pair = array[least(a.id, b.id), greatest(a.id, b.id)] where a.place = 1`);
    const { chat, writer, reader } = pair!;
    // The first text also changes other rows.
    await changesOf(db, () => sendOne(db, chat, writer, reader));
    const changes: RowChange[][] = [];
    while (changes.length < MESSAGES) changes.push(await changesOf(db, () => sendOne(db, chat, writer, reader)));
    const rows: Row[] = [];
    for (const online of ONLINE) {
      let total = 0;
      for (const some of changes) {
        const [cost] = await db.system<{ ms: string }>('select * from bench.cost($1, $2)', [
          JSON.stringify(some),
          online,
        ]);
        total += Number(cost!.ms);
      }
      rows.push({ name: `a text, delivered and read, ${online} people online`, value: total / MESSAGES, unit: 'ms' });
    }
    return [{ name: 'subscriptions of the open app', value: subscriptions.length, unit: '' }, ...rows];
  } finally {
    await backend.close();
  }
}
