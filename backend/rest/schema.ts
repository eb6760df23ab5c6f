import type { Database } from '../db/types.ts';

export interface Column {
  name: string;
  type: string;
  /** The SQL of the default value, or null if there is none. */
  fallback: string | null;
}

export interface Table {
  name: string;
  columns: Column[];
  key: string[];
}

/** A foreign key: `columns` of `table` reference `toColumns` of `to`. */
export interface ForeignKey {
  name: string;
  table: string;
  columns: string[];
  to: string;
  toColumns: string[];
  /** Whether at most one row references each target. */
  unique: boolean;
}

export interface Procedure {
  name: string;
  args: { name: string; type: string; optional: boolean }[];
  returnsSet: boolean;
  returnsVoid: boolean;
  /** The columns of the returned rows, or null for plain values. */
  columns: Column[] | null;
  /** The table whose rows are returned, if any. */
  table: string | null;
  writes: boolean;
}

/** The parts of the schema `public` that clients can use. */
export interface Schema {
  tables: Map<string, Table>;
  foreignKeys: ForeignKey[];
  procedures: Map<string, Procedure[]>;
  /** Aggregate functions can be expensive, so they are off until the project enables them. */
  aggregates: boolean;
}

const tablesSql = `
  select c.relname as name,
    (select json_agg(json_build_object(
        'name', a.attname, 'type', format_type(a.atttypid, a.atttypmod),
        'fallback', case
          when a.attidentity <> '' then format('nextval(%L)', pg_get_serial_sequence(c.oid::regclass::text, a.attname))
          when a.attgenerated = '' then pg_get_expr(d.adbin, d.adrelid)
        end) order by a.attnum)
      from pg_attribute a left join pg_attrdef d on d.adrelid = c.oid and d.adnum = a.attnum
      where a.attrelid = c.oid and a.attnum > 0 and not a.attisdropped) as columns,
    coalesce((select json_agg(a.attname) from pg_index i
      join pg_attribute a on a.attrelid = c.oid and a.attnum = any (i.indkey)
      where i.indrelid = c.oid and i.indisprimary), '[]') as key
  from pg_class c where c.relnamespace = 'public'::regnamespace and c.relkind in ('r', 'v', 'm', 'p', 'f')`;

const foreignKeysSql = `
  with named as (
    select c.*, array(select attname::text from unnest(c.conkey) with ordinality k (n, i)
        join pg_attribute on attrelid = c.conrelid and attnum = n order by i) as columns,
      array(select attname::text from unnest(c.confkey) with ordinality k (n, i)
        join pg_attribute on attrelid = c.confrelid and attnum = n order by i) as to_columns
    from pg_constraint c
    where c.contype = 'f' and c.conparentid = 0
      and c.connamespace = 'public'::regnamespace
      and (select relnamespace from pg_class where oid = c.confrelid) = 'public'::regnamespace
  )
  select conname as name, t.relname as table, to_json(columns) as columns, r.relname as to,
    to_json(to_columns) as "toColumns",
    exists (select from pg_index i where i.indrelid = t.oid and i.indisunique and i.indpred is null
      and i.indkey::int2[] <@ conkey and i.indkey::int2[] @> conkey) as unique
  from named join pg_class t on t.oid = conrelid join pg_class r on r.oid = confrelid`;

const proceduresSql = `
  with named as (
    select p.*, (
        select json_agg(json_build_object('name', coalesce(name, ''), 'type', format_type(type, null), 'mode', coalesce(mode, 'i')) order by i)
        from unnest(coalesce(proallargtypes, proargtypes::oid[]), proargnames, proargmodes) with ordinality a (type, name, mode, i)
        where type is not null
      ) as params,
      coalesce(proargmodes::text[] && '{t,o,b}', false) as has_columns
    from pg_proc p
    where pronamespace = 'public'::regnamespace and prokind = 'f'
      and prorettype not in ('trigger'::regtype, 'event_trigger'::regtype)
  )
  select p.proname as name, p.proretset as "returnsSet", p.prorettype = 'void'::regtype as "returnsVoid",
    p.provolatile = 'v' as writes, c.relname as table,
    (select coalesce(json_agg(json_build_object('name', a ->> 'name', 'type', a ->> 'type', 'optional', i > p.pronargs - p.pronargdefaults) order by i), '[]')
      from (select a, row_number() over () as i from json_array_elements(params) a where a ->> 'mode' in ('i', 'b', 'v')) a) as args,
    case
      when has_columns then (select json_agg(a) from json_array_elements(params) a where a ->> 'mode' in ('t', 'o', 'b'))
      when t.typtype = 'c' then (
        select json_agg(json_build_object('name', a.attname, 'type', format_type(a.atttypid, a.atttypmod)) order by a.attnum)
        from pg_attribute a where a.attrelid = t.typrelid and a.attnum > 0 and not a.attisdropped)
    end as columns
  from named p join pg_type t on t.oid = p.prorettype
  left join pg_class c on c.oid = t.typrelid and c.relnamespace = 'public'::regnamespace and c.relkind <> 'c'`;

const aggregatesSql = `
  select exists (
    select from pg_db_role_setting, unnest(setconfig) s where s = 'pgrst.db_aggregates_enabled=true'
  ) as "on"`;

export async function readSchema(db: Database): Promise<Schema> {
  const tables = (await db.system(tablesSql)) as unknown as Table[];
  const procedures = new Map<string, Procedure[]>();
  for (const procedure of (await db.system(proceduresSql)) as unknown as Procedure[]) {
    const others = procedures.get(procedure.name);
    if (others) others.push(procedure);
    else procedures.set(procedure.name, [procedure]);
  }
  return {
    tables: new Map(tables.map((table) => [table.name, table])),
    foreignKeys: (await db.system(foreignKeysSql)) as unknown as ForeignKey[],
    procedures,
    aggregates: Boolean((await db.system(aggregatesSql))[0]!.on),
  };
}
