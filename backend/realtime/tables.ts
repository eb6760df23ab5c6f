import type { Database, Row } from '../db/types.ts';

interface Column extends Row {
  name: string;
  type: string;
  key: boolean;
  /** The roles that may read the column. */
  readers: string[];
}

/** Quotes a name for use in SQL. */
export const identifier = (text: string) => `"${text.replaceAll('"', '""')}"`;

/** The columns and keys of a published table that the live feed needs. */
export interface Table {
  /** `schema.table`, quoted for SQL. */
  name: string;
  columns: Column[];
  key: string[];
  types: Map<string, string>;
}

const COLUMNS = `
  select a.attname as name, t.typname as type, coalesce(a.attnum = any (i.indkey), false) as key,
    to_jsonb(array(
      select r from unnest(array['anon', 'authenticated', 'service_role']) r where has_column_privilege(r, a.attrelid, a.attnum, 'select')
    )) as readers
  from pg_publication_tables p
  join pg_attribute a on a.attrelid = format('%I.%I', p.schemaname, p.tablename)::regclass and a.attnum > 0 and not a.attisdropped
  join pg_type t on t.oid = a.atttypid
  left join pg_index i on i.indrelid = a.attrelid and i.indisprimary
  where p.pubname = 'supabase_realtime' and p.schemaname = $1 and p.tablename = $2
  order by a.attnum`;

/** Caches table definitions. They only change with the migrations, which run before the start. */
export class Tables {
  private known = new Map<string, Promise<Table | null>>();

  constructor(private db: Database) {}

  /** Returns null for a table that is not published. */
  find(schema: string, name: string): Promise<Table | null> {
    const place = `${schema}.${name}`;
    const known = this.known.get(place);
    if (known) return known;
    const found = this.db.system<Column>(COLUMNS, [schema, name]).then((columns) => {
      // Unknown names are not cached, because clients can make up any number of them.
      if (columns.length === 0) {
        this.known.delete(place);
        return null;
      }
      return {
        name: `${identifier(schema)}.${identifier(name)}`,
        columns,
        key: columns.filter(({ key }) => key).map((column) => column.name),
        types: new Map(columns.map((column) => [column.name, column.type])),
      };
    });
    this.known.set(place, found);
    found.catch(() => this.known.delete(place));
    return found;
  }
}
