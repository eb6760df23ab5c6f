/**
 * The cost of a request must not grow with the number of other users. The tests compare how many rows the database
 * reads, because this number is the same on every machine, unlike the time.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { fillTables } from './everyTable';
import { as, type Person, sql, system } from './harness';

/** Each run of `addCopies` multiplies the number of rows by this. */
const COPIES = 10;
/** Tolerated difference, as query plans vary slightly. Reading one more row per copy would exceed it. */
const TOLERANCE = 20;
const SCHEMAS = `('public'::regnamespace, 'private'::regnamespace, 'auth'::regnamespace, 'storage'::regnamespace)`;
/** Tables with one set of rows for the whole service. */
const OF_TEAM = `('app_config', 'market_support_keys', 'announcements', 'settings')`;

/**
 * Copies every row with new IDs, so that the copies are unrelated to the original people. Drops the tables' constraints
 * first, because copied phone numbers are invalid.
 */
async function addCopies() {
  await system(`create or replace function private.elsewhere(line text, copy integer) returns text language plpgsql as $$
    declare
      id text;
    begin
      for id in select distinct m[1] from regexp_matches(line, '[0-9a-f]{8}(?:-[0-9a-f]{4}){3}-[0-9a-f]{12}', 'g') m loop
        line := replace(line, id, md5(id || copy)::uuid::text);
      end loop;
      return line;
    end $$`);
  await system(`do $$
    declare
      it record;
      changes text;
      columns text;
    begin
      perform set_config('session_replication_role', 'replica', true);
      for it in select conrelid::regclass as name, conname from pg_constraint
        where contype = 'c' and connamespace in ${SCHEMAS} and conrelid > 0
      loop
        execute format('alter table %s drop constraint %I', it.name, it.conname);
      end loop;
      for it in select oid, oid::regclass as name from pg_class
        where relkind = 'r' and relnamespace in ${SCHEMAS} and relname not in ${OF_TEAM}
      loop
        select string_agg(quote_ident(attname), ', ') into columns
          from pg_attribute where attrelid = it.oid and attnum > 0 and not attisdropped and attgenerated = '';
        -- Texts and numbers with a unique index need new values, too.
        select string_agg(distinct format(' || jsonb_build_object(%L, t.%I %s)', attname, attname,
            case when atttypid = 'text'::regtype then '|| ''-'' || copy' else '+ 100000 * copy' end), '') into changes
          from pg_index i join pg_attribute a on a.attrelid = i.indrelid and a.attnum = any (i.indkey)
          where i.indrelid = it.oid and i.indisunique and attgenerated = ''
            and atttypid in ('text'::regtype, 'bigint'::regtype, 'integer'::regtype)
            and not exists (select from pg_attribute u
              where u.attrelid = it.oid and u.attnum = any (i.indkey) and u.atttypid = 'uuid'::regtype);
        execute format('insert into %1$s (%2$s) overriding system value
          select %2$s from (select x.* from %1$s t, generate_series(2, ${COPIES}) copy,
            jsonb_populate_record(null::%1$s, private.elsewhere(to_jsonb(t)::text, copy)::jsonb%3$s) x) x
          on conflict do nothing', it.name, columns, changes);
      end loop;
    end $$`);
  await system('vacuum analyze');
}

/** Number of rows that the database reads for a query. */
async function rowsFor(person: Person, question: string): Promise<number> {
  const count = `select sum(coalesce(seq_tup_read, 0) + coalesce(idx_tup_fetch, 0))::integer as read
    from pg_stat_xact_all_tables where schemaname in ('public', 'private', 'auth', 'storage')`;
  const counted = `select set_config('test.before', (${count})::text, true)`;
  // Without this, Postgres scans small tables completely, even with a good index.
  const settings = 'set local enable_seqscan = off; discard plans';
  return as(person).value<number>(
    `${settings}; ${counted}; ${question}; select (${count}) - current_setting('test.before')::integer`,
  );
}

test('no request gets more expensive when there are more other users', async () => {
  const { ada, ben, mary, dora } = await fillTables();
  await system(
    sql`update public.profiles set business = business || '{"listed": true, "category": "food"}' where id = ${mary.id}`,
  );
  const idOf = async (table: string, which = 'true') =>
    (await system<{ id: string }>(`select id from ${table} where ${which} order by id limit 1`))[0]!.id;
  const group = await idOf('public.conversations', `title = 'A group'`);
  const message = await idOf(
    'public.messages',
    `conversation_id = '${group}' and sender_id = '${ada.id}' and kind = 'text'`,
  );
  const channel = await idOf('public.channels');
  const community = await idOf('public.conversations', 'id = community_id');
  const tontine = await idOf('private.tontines', `status = 'active'`);

  /** Queries of the app that need arguments. */
  const questions = [
    `public.messages('${group}') order by created_at desc limit 50`,
    `public.messages where id = any ('{${message}}')`,
    `public.message_reactions where message_id = any ('{${message}}')`,
    `public.message_pins where conversation_id = '${group}'`,
    `public.scheduled_messages where conversation_id = '${group}'`,
    `public.message_stars`,
    `public.chat_details('${group}')`,
    `public.message_info('${message}')`,
    `public.e2e_member_keys('${group}')`,
    `public.search_messages('mill')`,
    `public.recent_by_kind('{image,poll}')`,
    `public.missed_calls_count('2020-01-01')`,
    sql`public.people_info(${[ben.id, mary.id]}::uuid[])`,
    sql`public.badges_get(${[ben.id, mary.id]}::uuid[])`,
    `public.find_by_username('ada.ngo')`,
    `public.business_info('${mary.id}')`,
    `public.shops_list('', '', 3)`,
    `public.shops_list('food', '', 3)`,
    `public.shop_profile('${mary.id}')`,
    `public.shop_reviews_list('${mary.id}')`,
    `public.products where owner = '${mary.id}' order by created_at desc, id`,
    `public.orders where buyer = '${ada.id}' or seller = '${ada.id}' order by created_at desc limit 50`,
    `public.tontine_view('${tontine}')`,
    `public.community_groups('${community}')`,
    `public.channel_feed('${channel}')`,
    `public.status_moments('${ada.id}')`,
  ].map((source) => ({ who: ada, question: `select * from ${source}` }));
  // All read-only procedures without required arguments.
  const plain = await system<{ name: string }>(`select proname as name from pg_proc
    where pronamespace = 'public'::regnamespace and provolatile <> 'v' and pronargs = pronargdefaults
      and proname not like 'admin_%' and proname <> 'escrow_disputes' and has_function_privilege('authenticated', oid, 'execute')`);
  for (const { name } of plain) {
    for (const who of [ada, ben, mary, dora]) questions.push({ who, question: `select * from public.${name}()` });
  }

  // The query plans for a few rows differ from those for many, so the comparison starts with the first copies.
  await addCopies();
  const before: number[] = [];
  for (const { who, question } of questions) before.push(await rowsFor(who, question));
  await addCopies();
  const grown: string[] = [];
  for (const [i, { who, question }] of questions.entries()) {
    const now = await rowsFor(who, question);
    if (now > 2 * before[i]! + TOLERANCE) grown.push(`${question}: ${before[i]} rows, now ${now}`);
  }
  assert.deepEqual(grown, []);
});
