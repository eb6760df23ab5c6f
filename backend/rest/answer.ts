import type { Claims, Database } from '../db/types.ts';
import { RestError } from './errors.ts';

/** How the client wants the response, according to the headers of its request. */
export interface Preferences {
  single: boolean;
  withoutNulls: boolean;
  /** A write returns the written rows. */
  representation: boolean;
  count: boolean;
  merge?: 'merge' | 'ignore';
  /** Keys that are missing in a row get the column's default instead of null. */
  missingDefault: boolean;
  /** A write that affects more rows than this is rolled back. */
  most?: number;
}

export function readPreferences(request: Request): Preferences {
  const accept = request.headers.get('accept') ?? '*/*';
  if (!/\*\/\*|application\/(\*|json|vnd\.pgrst\.(object|array))/.test(accept)) {
    throw new RestError(406, 'PGRST107', `None of these media types are available: ${accept}`);
  }
  const profile = request.headers.get(
    request.method === 'GET' || request.method === 'HEAD' ? 'accept-profile' : 'content-profile',
  );
  if (profile && profile !== 'public') {
    throw new RestError(
      406,
      'PGRST106',
      `Invalid schema: ${profile}`,
      null,
      'Only the following schemas are exposed: public',
    );
  }
  const prefer = new Map<string, string | undefined>();
  for (const part of (request.headers.get('prefer') ?? '').split(',')) {
    const [name, value] = part.trim().split('=');
    prefer.set(name!, value);
  }
  const resolution = prefer.get('resolution');
  const most = prefer.get('handling') === 'strict' ? Number(prefer.get('max-affected') ?? Number.NaN) : Number.NaN;
  return {
    single: accept.includes('vnd.pgrst.object'),
    withoutNulls: accept.includes('nulls=stripped'),
    representation: prefer.get('return') === 'representation',
    count: prefer.has('count'),
    merge: resolution === 'merge-duplicates' ? 'merge' : resolution === 'ignore-duplicates' ? 'ignore' : undefined,
    missingDefault: prefer.get('missing') === 'default',
    most: Number.isInteger(most) ? most : undefined,
  };
}

interface Statement {
  /** The query that returns the rows. */
  rows: string;
  /** The query that counts the rows without a limit. */
  total?: string;
  /** SQL that comes before the query, such as a write. */
  before?: string;
  /** There is at most one row, which is returned as an object or null instead of a list. */
  isOne?: boolean;
  readOnly: boolean;
}

/**
 * Runs a query and responds with its rows. Postgres creates the JSON text, so dates and numbers look the same as on the
 * hosted service. The text is passed on without parsing it.
 */
export async function listAnswer(
  db: Database,
  claims: Claims,
  statement: Statement,
  preferences: Preferences,
  status: number,
  offset = 0,
) {
  const { rows, total, before = '', isOne, readOnly } = statement;
  const strip = (json: string) => (preferences.withoutNulls ? `json_strip_nulls(${json})` : json);
  const list = strip(`json_agg("~row")`);
  const body = preferences.single
    ? `case when count(*) = 1 then (${list} -> 0)::text else backend.wrong_rows('RZ116', count(*)) end`
    : isOne
      ? `coalesce((${list} -> 0)::text, 'null')`
      : `coalesce(${list}, '[]')::text`;
  const checked =
    preferences.most === undefined
      ? body
      : `case when count(*) > ${preferences.most} then backend.wrong_rows('RZ124', count(*)) else ${body} end`;
  const extra = `count(*) as size, nullif(current_setting('response.status', true), '') as status`;
  const counted = preferences.count && total ? `, (${total}) as total` : '';
  const sql = `${before} select ${checked} as body, ${extra}${counted} from (${rows}) as "~row"`;
  const [result] = (await db.asCaller(claims, sql, { readOnly })).at(-1) as [
    { body: string; size: number; status: string | null; total?: number },
  ];
  const size = result.size;
  const all = preferences.count ? (result.total ?? size) : undefined;
  if (all !== undefined && offset > all) {
    const details = `An offset of ${offset} was requested, but there are only ${all} rows.`;
    throw new RestError(416, 'PGRST103', 'Requested range not satisfiable', details);
  }
  const isPart = status === 200 && all !== undefined && size < all;
  return new Response(result.body, {
    status: Number(result.status ?? (isPart ? 206 : status)),
    headers: {
      'content-type': preferences.single
        ? 'application/vnd.pgrst.object+json; charset=utf-8'
        : 'application/json; charset=utf-8',
      'content-range': `${size > 0 ? `${offset}-${offset + size - 1}` : '*'}/${all ?? '*'}`,
    },
  });
}
