import type { Claims, Database } from '../db/types.ts';
import { RestError } from './errors.ts';

/** What the headers of a request say about the answer it wants. */
export interface Wishes {
  single: boolean;
  withoutNulls: boolean;
  /** A write gives back its rows. */
  representation: boolean;
  count: boolean;
  merge?: 'merge' | 'ignore';
  /** Keys that are missing in a row take the column's default instead of null. */
  missingDefault: boolean;
  /** A write that touches more rows is undone. */
  most?: number;
}

export function wishesOf(request: Request): Wishes {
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
  /** The query whose rows are the answer. */
  rows: string;
  /** Counts the rows that there would be without a limit. */
  total?: string;
  /** Parts of the statement that come before it: what a write wrote. */
  before?: string;
  /** There is one row at most, shown as an object or null instead of a list. */
  isOne?: boolean;
  readOnly: boolean;
}

/**
 * Runs a statement that gives a list of rows. Postgres makes the JSON text, so that dates and numbers look as on the
 * hosted service, and it is passed on unread.
 */
export async function listAnswer(
  db: Database,
  claims: Claims,
  statement: Statement,
  wishes: Wishes,
  status: number,
  offset = 0,
) {
  const { rows, total, before = '', isOne, readOnly } = statement;
  const strip = (json: string) => (wishes.withoutNulls ? `json_strip_nulls(${json})` : json);
  const list = strip(`json_agg("~row")`);
  const body = wishes.single
    ? `case when count(*) = 1 then (${list} -> 0)::text else backend.wrong_rows('RZ116', count(*)) end`
    : isOne
      ? `coalesce((${list} -> 0)::text, 'null')`
      : `coalesce(${list}, '[]')::text`;
  const checked =
    wishes.most === undefined
      ? body
      : `case when count(*) > ${wishes.most} then backend.wrong_rows('RZ124', count(*)) else ${body} end`;
  const extra = `count(*) as size, nullif(current_setting('response.status', true), '') as status`;
  const counted = wishes.count && total ? `, (${total}) as total` : '';
  const sql = `${before} select ${checked} as body, ${extra}${counted} from (${rows}) as "~row"`;
  const [result] = (await db.asCaller(claims, sql, { readOnly })).at(-1) as [
    { body: string; size: number; status: string | null; total?: number },
  ];
  const size = result.size;
  const all = wishes.count ? (result.total ?? size) : undefined;
  if (all !== undefined && offset > all) {
    const details = `An offset of ${offset} was requested, but there are only ${all} rows.`;
    throw new RestError(416, 'PGRST103', 'Requested range not satisfiable', details);
  }
  const isPart = status === 200 && all !== undefined && size < all;
  return new Response(result.body, {
    status: Number(result.status ?? (isPart ? 206 : status)),
    headers: {
      'content-type': wishes.single
        ? 'application/vnd.pgrst.object+json; charset=utf-8'
        : 'application/json; charset=utf-8',
      'content-range': `${size > 0 ? `${offset}-${offset + size - 1}` : '*'}/${all ?? '*'}`,
    },
  });
}
