import { quoted, quotedName } from '../db/quote.ts';
import { parseJson } from '../http.ts';
import { listAnswer } from './answer.ts';
import { RestError } from './errors.ts';
import { Builder, type Level, MAX_ROWS, readLevels } from './query.ts';
import type { Procedure, Schema } from './schema.ts';
import type { Call } from './tables.ts';

type Values = Record<string, unknown>;

/** Chooses the overload of a function that accepts these arguments. */
function choose(schema: Schema, name: string, given: string[], hasFilters: boolean): Procedure {
  const all = schema.procedures.get(name) ?? [];
  const fitting = all.filter(({ args }) => {
    const known = args.map((arg) => arg.name);
    return (
      args.every((arg) => arg.optional || given.includes(arg.name)) &&
      (hasFilters || given.every((one) => known.includes(one)))
    );
  });
  if (fitting.length === 1) return fitting[0]!;
  const signature = `public.${name}${given.length > 0 ? `(${given.join(', ')})` : ' without parameters'}`;
  if (fitting.length > 1) {
    const list = fitting.map(
      ({ args }) => `public.${name}(${args.map((arg) => `${arg.name} => ${arg.type}`).join(', ')})`,
    );
    const hint =
      'Try renaming the parameters or the function itself in the database so function overloading can be resolved';
    throw new RestError(
      300,
      'PGRST203',
      `Could not choose the best candidate function between: ${list.join(', ')}`,
      null,
      hint,
    );
  }
  const searched = given.length > 0 ? `with parameters ${given.join(', ')}` : 'without parameters';
  const hint = all[0]
    ? `Perhaps you meant to call the function public.${name}(${all[0].args.map((arg) => arg.name).join(', ')})`
    : null;
  throw new RestError(
    404,
    'PGRST202',
    `Could not find the function ${signature} in the schema cache`,
    `Searched for the function public.${name} ${searched}, but no matches were found in the schema cache.`,
    hint,
  );
}

function argument(value: unknown, type: string, isText: boolean) {
  if (value === null || value === undefined) return `null::${type}`;
  if (!isText && (type === 'json' || type === 'jsonb')) return `${quoted(JSON.stringify(value))}::${type}`;
  if (typeof value !== 'object') return `${quoted(String(value))}::${type}`;
  // Postgres itself converts JSON to arrays and rows.
  return `(select v from json_to_record(${quoted(JSON.stringify({ v: value }))}) as r(v ${type}))`;
}

/**
 * The hosted service takes only the selected and the filtered columns from a procedure, so it can't order by another.
 * Plain values have no columns at all.
 */
function checkColumns({ table, columns }: Procedure, { items, filters, orders }: Level, name: string) {
  const selected = items.flatMap((item) => (item.kind === 'column' ? item.field.name : []));
  const filtered = filters.flatMap((filter) => (filter.kind === 'filter' ? filter.field.name : []));
  const ordered = orders.flatMap(({ of, field }) => (of ? [] : field.name));
  const known = [...selected, ...filtered];
  const lost = columns
    ? ordered.find((column) => !items.some(({ kind }) => kind === 'all') && !known.includes(column))
    : [...known, ...ordered][0];
  if (lost) throw new RestError(400, '42703', `column ${table ?? name}.${lost} does not exist`);
}

export async function callProcedure(call: Call, name: string): Promise<Response> {
  const { request, context, schema, claims, params, preferences } = call;
  const isPost = request.method === 'POST';
  let values: Values = Object.fromEntries(params);
  if (isPost) {
    const text = await request.text();
    try {
      values = text.trim() === '' ? {} : (parseJson(text) as Values);
      if (typeof values !== 'object' || values === null || Array.isArray(values)) throw new SyntaxError();
    } catch {
      throw new RestError(400, 'PGRST102', 'Empty or invalid json');
    }
  }
  const procedure = choose(schema, name, Object.keys(values), !isPost);
  const args = procedure.args.filter((arg) => Object.hasOwn(values, arg.name));
  const list = args.map((arg) => `${quotedName(arg.name)} => ${argument(values[arg.name], arg.type, !isPost)}`);
  const sql = `public.${quotedName(name)}(${list.join(', ')})`;
  const readOnly = !isPost || !procedure.writes;
  const skip = isPost ? undefined : new Set(args.map((arg) => arg.name));
  const level = readLevels(schema, procedure.table ?? name, params, skip);
  checkColumns(procedure, level, name);

  if (!procedure.returnsSet && !procedure.columns) {
    // Columns are evaluated in order, so the status is read after the call. This lets a function choose its status
    // without raising an error.
    const text = `select to_json(${procedure.returnsVoid ? `${sql} is null` : sql})::text as body, nullif(current_setting('response.status', true), '') as status`;
    const [row] = (await context.db.asCaller(claims, text, { readOnly })).at(-1) as [
      { body: string | null; status: string | null },
    ];
    if (procedure.returnsVoid) return new Response(null, { status: Number(row.status ?? 204) });
    return new Response(row.body ?? 'null', {
      status: Number(row.status ?? 200),
      headers: { 'content-type': 'application/json; charset=utf-8' },
    });
  }

  if (!procedure.columns) {
    // Plain values have no columns, so the value itself is the row.
    const limit = `limit ${Math.min(level.limit ?? MAX_ROWS, MAX_ROWS)} offset ${level.offset}`;
    const rows = `select v as "~row" from ${sql} as v ${limit}`;
    return listAnswer(context.db, claims, { rows, readOnly }, preferences, 200, level.offset);
  }
  const source = { sql, alias: name, table: { name: procedure.table ?? name, columns: procedure.columns } };
  const { rows, total } = new Builder(schema).select(source, level);
  const statement = { rows, total, isOne: !procedure.returnsSet, readOnly };
  return listAnswer(context.db, claims, statement, preferences, 200, level.offset);
}
