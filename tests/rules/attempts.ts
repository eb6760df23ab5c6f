/** Runs SQL as a user, rolls it back, and reports which data it returned and which rows it changed. */
import { type Caller, sql, system } from './harness';

export type Row = Record<string, unknown>;
interface Change {
  table: string;
  old: Row | null;
  new: Row | null;
}
export interface Attempt {
  call: string;
  answer: unknown;
  /** Code and message of the error, if any. */
  failed: string | null;
  changes: Change[] | null;
}

const SET_UP = [
  'create schema attempts',
  'create table attempts.changes (at serial, "table" text, old jsonb, new jsonb)',
  `create function attempts.note() returns trigger language plpgsql security definer set search_path = '' as $$
  begin
    insert into attempts.changes ("table", old, new)
      values (tg_table_schema || '.' || tg_table_name, to_jsonb(old), to_jsonb(new));
    return null;
  end $$`,
  `create function attempts.changes() returns jsonb language sql security definer as $$
    select jsonb_agg(jsonb_build_object('table', "table", 'old', old, 'new', new) order by at) from attempts.changes
  $$`,
  `create function attempts.make(calls text[], later text) returns table (call text, answer jsonb, failed text, changes jsonb)
  language plpgsql as $$
  declare
    state text;
    message text;
    more jsonb;
  begin
    foreach call in array calls loop
      answer := null; changes := null; failed := null;
      begin
        if call ~ '^select' then execute call into answer; else execute call; end if;
        changes := attempts.changes();
        if later is not null then
          execute later into more;
          answer := jsonb_build_array(answer, more);
        end if;
        raise exception using errcode = 'UNDO0';
      exception when others then
        get stacked diagnostics state = returned_sqlstate, message = message_text;
        if state <> 'UNDO0' then failed := state || ' ' || message; end if;
      end;
      return next;
    end loop;
  end $$`,
  'grant usage on schema attempts to anon, authenticated',
];

/** Starts recording all changes to these tables. */
export async function recordChanges(tables: Iterable<string>) {
  for (const statement of SET_UP) await system(statement);
  for (const table of tables) {
    await system(`create trigger attempts after insert or update or delete on ${table}
      for each row execute function attempts.note()`);
  }
}

/** `later` is a query that runs after each call that succeeds, and completes its answer. */
export const attempt = (caller: Caller, calls: string[], later: string | null = null) =>
  caller.run<Attempt & Row>(sql`select * from attempts.make(${calls}, ${later})`);

/** All strings and numbers in a value, at any depth. */
export function valuesIn(value: unknown): (string | number)[] {
  if (typeof value === 'string' || typeof value === 'number') return [value];
  return typeof value === 'object' && value ? Object.values(value).flatMap(valuesIn) : [];
}
