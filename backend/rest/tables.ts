import { quoted, quotedName } from '../db/quote.ts';
import type { Claims } from '../db/types.ts';
import { type Context, parseJson } from '../http.ts';
import { listAnswer, type Preferences } from './answer.ts';
import { RestError } from './errors.ts';
import { parseColumns } from './parse.ts';
import { Builder, type Level, readLevels, tableSource } from './query.ts';
import type { Column, Schema, Table } from './schema.ts';

export interface Call {
  request: Request;
  context: Context;
  schema: Schema;
  claims: Claims;
  params: URLSearchParams;
  preferences: Preferences;
}

export async function readRows({ request, context, schema, claims, params, preferences }: Call, table: Table) {
  const level = readLevels(schema, table.name, params);
  const { rows, total } = new Builder(schema).select(tableSource(table), level);
  // If only the count is requested, the query returns no rows.
  const isCount = request.method === 'HEAD' && preferences.count && !preferences.single;
  const statement = { rows: isCount ? 'select limit 0' : rows, total, readOnly: true };
  return listAnswer(context.db, claims, statement, preferences, 200, level.offset);
}

type JsonRow = Record<string, unknown>;

async function bodyOf(request: Request): Promise<{ text: string; rows: JsonRow[] }> {
  const text = await request.text();
  try {
    const body = parseJson(text);
    const rows = Array.isArray(body) ? body : [body];
    if (rows.every((row) => typeof row === 'object' && row !== null && !Array.isArray(row))) {
      return { text: Array.isArray(body) ? text : `[${text}]`, rows };
    }
  } catch {
    // The error is thrown below.
  }
  throw new RestError(400, 'PGRST102', 'Empty or invalid json');
}

/** The columns that a write sets: those named in the URL, or the keys that all rows have. */
function columnsOf(table: Table, rows: JsonRow[], params: URLSearchParams): Column[] {
  const asked = params.get('columns');
  const names = asked ? parseColumns(asked) : Object.keys(rows[0] ?? {});
  if (!asked) {
    const isSame = (row: JsonRow) =>
      Object.keys(row).length === names.length && names.every((name) => Object.hasOwn(row, name));
    if (!rows.every(isSame)) throw new RestError(400, 'PGRST102', 'All object keys must match');
  }
  return names.map((name) => {
    const column = table.columns.find((one) => one.name === name);
    if (column) return column;
    throw new RestError(400, 'PGRST204', `Could not find the '${name}' column of '${table.name}' in the schema cache`);
  });
}

const typed = (columns: Column[]) => columns.map(({ name, type }) => `${quotedName(name)} ${type}`).join(', ');
const namesOf = (columns: Column[]) => columns.map(({ name }) => quotedName(name)).join(', ');

/** Runs a write. Responds with the written rows, their number, or nothing, as requested. */
async function write(
  { context, claims, preferences }: Call,
  table: Table,
  level: Level,
  builder: Builder,
  sql: string,
  status: number,
) {
  const { representation, single, count, most } = preferences;
  const withoutRows = status === 201 ? 201 : 204;
  if (!representation && !single && !count && most === undefined) {
    const chosen = `select nullif(current_setting('response.status', true), '')::int as status`;
    const [row] = (await context.db.asCaller(claims, `${sql}; ${chosen}`)).at(-1) as [{ status: number | null }];
    return new Response(null, { status: row.status ?? withoutRows });
  }
  const written = { ...tableSource(table), sql: '"~written"' };
  const { rows } = representation
    ? builder.select(written, { ...level, filters: [], limit: undefined, offset: 0 }, Infinity)
    : { rows: 'select 1 from "~written"' };
  // Returns only the columns in the response, because reading a column needs its own permission.
  const columns = builder.columnsOf(written).map((name) => `${quotedName(table.name)}.${quotedName(name)}`);
  const before = `with "~written" as (${sql} returning ${columns.join(', ') || '1'})`;
  const answer = await listAnswer(context.db, claims, { rows, before, readOnly: false }, preferences, status);
  if (representation) return answer;
  const isUsual = answer.status === status;
  return new Response(null, { status: isUsual ? withoutRows : answer.status, headers: answer.headers });
}

/** A condition that is always true and counts updated rows. If no row was new, the status is 200 instead of 201. */
function statusAfter(rows: number) {
  const before = `coalesce(nullif(current_setting('backend.updated', true), '')::int, 0)`;
  const count = `set_config('backend.updated', (${before} + 1)::text, true)`;
  return `set_config('response.status', case ${count} when '${rows}' then '200' else '' end, true) is not null`;
}

export async function insertRows(call: Call, table: Table) {
  const { request, schema, params, preferences } = call;
  const { text, rows } = await bodyOf(request);
  const columns = columnsOf(table, rows, params);
  const target = `insert into public.${quotedName(table.name)} as ${quotedName(table.name)}`;
  let sql = `${target} default values`;
  if (columns.length > 0) {
    const missing = (column: Column) =>
      preferences.missingDefault && column.fallback && !rows.every((row) => Object.hasOwn(row, column.name));
    const values = columns.map((column) => {
      const value = `r.${quotedName(column.name)}`;
      return missing(column)
        ? `case when e -> ${quoted(column.name)} is null then ${column.fallback} else ${value} end`
        : value;
    });
    const each = `json_array_elements(${quoted(text)}) e, json_to_record(e) as r(${typed(columns)})`;
    sql = `${target} (${namesOf(columns)}) select ${values.join(', ')} from ${each}`;
  } else if (rows.length !== 1) {
    if (rows.length > 1) throw new RestError(400, 'PGRST102', 'Rows without columns can only be added one by one');
    sql = `${target} select ${quotedName(table.name)}.* from public.${quotedName(table.name)} where false`;
  }
  const conflict = params.get('on_conflict');
  const key = conflict ? parseColumns(conflict) : table.key;
  if (preferences.merge && key.length > 0) {
    const updates = columns.map(({ name }) => `${quotedName(name)} = excluded.${quotedName(name)}`);
    const update = `update set ${updates.join(', ')} where ${statusAfter(rows.length)}`;
    const action = preferences.merge === 'merge' && updates.length > 0 ? update : 'nothing';
    sql += ` on conflict (${key.map(quotedName).join(', ')}) do ${action}`;
  }
  return write(call, table, readLevels(schema, table.name, params), new Builder(schema), sql, 201);
}

/** Like the hosted service, refuses to change or delete all rows at once, because the filter was probably forgotten. */
function whereOf(builder: Builder, table: Table, level: Level, verb: string) {
  if (level.filters.length === 0) throw new RestError(400, '21000', `${verb} requires a WHERE clause`);
  return `where ${level.filters.map((filter) => builder.condition(tableSource(table), filter)).join(' and ')}`;
}

export async function updateRows(call: Call, table: Table) {
  const { request, schema, params } = call;
  const { text, rows } = await bodyOf(request);
  if (rows.length !== 1) throw new RestError(400, 'PGRST102', 'Empty or invalid json');
  const columns = columnsOf(table, rows, params);
  const level = readLevels(schema, table.name, params);
  const builder = new Builder(schema);
  const where = whereOf(builder, table, level, 'UPDATE');
  const name = quotedName(table.name);
  const sets = columns.map((column) => `${quotedName(column.name)} = "~new".${quotedName(column.name)}`);
  const values = `json_to_record(${quoted(text)}::json -> 0) as "~new"(${typed(columns)})`;
  // An update without columns is valid and changes nothing.
  const nothing = `set ${quotedName(table.columns[0]!.name)} = null where false`;
  const change = sets.length > 0 ? `set ${sets.join(', ')} from ${values} ${where}` : nothing;
  return write(call, table, level, builder, `update public.${name} as ${name} ${change}`, 200);
}

export async function deleteRows(call: Call, table: Table) {
  const { schema, params } = call;
  const level = readLevels(schema, table.name, params);
  const builder = new Builder(schema);
  const name = quotedName(table.name);
  const sql = `delete from public.${name} as ${name} ${whereOf(builder, table, level, 'DELETE')}`;
  return write(call, table, level, builder, sql, 200);
}
