-- Sends the changes of published tables to the live feed. Runs after the migrations at every start, so unlike them, this file
-- may change.

-- Sends a row change when the transaction commits. The arguments are the key columns. Of the old row only these are sent,
-- because clients without access to the row get them too. A notification holds 8,000 bytes, so long rows are sent in parts.
-- The id makes each text unique, because Postgres drops duplicates.
create sequence if not exists backend.change_ids;
create or replace function backend.note_change() returns trigger language plpgsql security definer set search_path = '' as $$
declare
  news json := to_json(new);
  change text;
  id bigint := nextval('backend.change_ids');
  bytes bytea;
  start int := 0;
  stop int;
begin
  -- The hosted feed leaves out long values that an update did not change.
  if tg_op = 'UPDATE' and length(news::text) > 2000 then
    select json_object_agg(key, value) into news from json_each(news)
      where length(value::text) <= 2000 or value::text <> (to_json(old) -> key)::text;
  end if;
  change := json_build_object(
    'schema', tg_table_schema, 'table', tg_table_name, 'type', tg_op, 'commit_timestamp', clock_timestamp(),
    'record', coalesce(news, '{}'),
    'old_record', case when tg_op = 'INSERT' then '{}' else (
      select coalesce(json_object_agg(key, value), '{}') from json_each(to_json(old)) where key = any (tg_argv)
    ) end
  );
  if octet_length(change) < 7900 then
    perform pg_notify('backend_changes', '.' || id || ':' || change);
  else
    -- Cut by bytes: to find the n-th letter, Postgres counts from the first one.
    bytes := convert_to(change, 'UTF8');
    while start < length(bytes) loop
      stop := least(start + 7900, length(bytes));
      -- Not within a letter, whose second and later bytes begin with the bits 10.
      while stop < length(bytes) and get_byte(bytes, stop) & 192 = 128 loop stop := stop - 1; end loop;
      perform pg_notify('backend_changes', case when stop = length(bytes) then '.' else '+' end || id || '/' || start || ':'
        || convert_from(substr(bytes, start + 1, stop - start), 'UTF8'));
      start := stop;
    end loop;
  end if;
  return null;
end $$;
revoke all on function backend.note_change() from public;

-- Every published table, and the messages that SQL sends.
do $$
declare
  published regclass[] := array(
    select format('%I.%I', schemaname, tablename)::regclass
    from pg_catalog.pg_publication_tables where pubname = 'supabase_realtime'
    union select 'realtime.messages'::regclass
  );
  t regclass;
begin
  for t in select tgrelid from pg_catalog.pg_trigger where tgname = '~note_change' and tgrelid <> all (published) loop
    execute format('drop trigger "~note_change" on %s', t);
  end loop;
  foreach t in array published loop
    continue when exists (select from pg_catalog.pg_trigger where tgname = '~note_change' and tgrelid = t);
    execute format(
      'create trigger "~note_change" after insert or update or delete on %s for each row execute function backend.note_change(%s)',
      t, (
        select string_agg(quote_literal(a.attname), ', ') from pg_catalog.pg_index i
        join pg_catalog.pg_attribute a on a.attrelid = i.indrelid and a.attnum = any (i.indkey)
        where i.indrelid = t and i.indisprimary
      )
    );
  end loop;
end $$;
