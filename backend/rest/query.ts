import { quoted, quotedName } from '../db/quote.ts';
import { RestError } from './errors.ts';
import { type Condition, type Field, type Item, type Order, parseFilter, parseOrder, parseSelect } from './parse.ts';
import { findRelation, type Relation } from './relations.ts';
import type { Schema, Table } from './schema.ts';

/** Maximum number of rows in a response, and in each list inside it. */
export const MAX_ROWS = 1000;
const MAX_EMBEDS = 10;
/** Searching long texts for one long text, or for hundreds of short ones, would block the server for minutes. */
const MAX_SEARCH_LENGTH = 1000;

/** The part of a query for one table: the requested one, or one embedded in its rows. */
export interface Level {
  items: Item[];
  filters: Condition[];
  orders: Order[];
  limit?: number;
  offset: number;
  embeds: Map<string, Level & { relation: Relation; inner: boolean; spread: boolean }>;
}

function wholeNumber(text: string, name: string) {
  if (/^\d{1,15}$/.test(text)) return Number(text);
  throw new RestError(
    400,
    'PGRST100',
    `"failed to parse ${name} parameter (${text})" (line 1, column 1)`,
    'expecting a number',
  );
}

const tooMuch = (most: string) => new RestError(400, '54000', `The query is too complex: it may have ${most}`);

const countEmbeds = (items: Item[]): number =>
  items.reduce((sum, item) => sum + (item.kind === 'embed' ? 1 + countEmbeds(item.items) : 0), 0);

/**
 * Queries cannot be cancelled here, while the hosted service ends them after some seconds. Postgres builds an embedded
 * row again for each row that leads to it. Lists inside it would multiply: a thousand messages, each with all messages
 * of its chat. So such lists are refused.
 */
function levelOf(schema: Schema, table: string, items: Item[], isShared = false): Level {
  const embeds: Level['embeds'] = new Map();
  for (const item of items) {
    if (item.kind !== 'embed') continue;
    const name = item.alias ?? item.target;
    if (embeds.has(name)) throw new RestError(400, '42712', `table name "${name}" specified more than once`);
    const relation = findRelation(schema, table, item.target, item.hint);
    if (item.spread && !relation.toOne) {
      const details = `'${table}' and '${item.target}' do not form a many-to-one or one-to-one relationship`;
      throw new RestError(400, 'PGRST119', `A spread operation on '${item.target}' is not possible`, details);
    }
    const { inner, spread } = item;
    if (isShared && !relation.toOne) throw tooMuch('no lists inside rows that others share');
    const isSharedNow = isShared || relation.description.cardinality!.startsWith('many');
    embeds.set(name, { ...levelOf(schema, relation.to, item.items, isSharedNow), relation, inner, spread });
  }
  return { items, filters: [], orders: [], offset: 0, embeds };
}

/** Assigns URL parameters to the tables that they apply to: `messages.order` belongs to the embedded `messages`. */
export function readLevels(schema: Schema, table: string, params: URLSearchParams, skip?: Set<string>): Level {
  const items = parseSelect(params.get('select') ?? '');
  if (countEmbeds(items) > MAX_EMBEDS) throw tooMuch(`${MAX_EMBEDS} embedded tables`);
  const top = levelOf(schema, table, items);
  for (const [key, value] of params) {
    if (key === 'select' || key === 'columns' || key === 'on_conflict' || skip?.has(key)) continue;
    // Names contain no dots unless they are quoted. `not.or` and `not.and` are single names.
    const path = key.match(/(?:not\.(?:or|and)$|"(?:[^"\\]|\\.)*"|[^."])+/gu) ?? [key];
    const last = path.pop()!;
    let level = top;
    for (const step of path) {
      const name = step.replace(/^"(.*)"$/su, '$1');
      const next = level.embeds.get(name);
      if (!next) {
        const hint = `Verify that '${name}' is included in the 'select' query parameter.`;
        throw new RestError(400, 'PGRST108', `'${name}' is not an embedded resource in this request`, null, hint);
      }
      level = next;
    }
    if (last === 'order') level.orders = parseOrder(value);
    else if (last === 'limit') level.limit = wholeNumber(value, 'limit');
    else if (last === 'offset') level.offset = wholeNumber(value, 'offset');
    else level.filters.push(parseFilter(last, value));
  }
  return top;
}

const comparisons: Record<string, string> = {
  eq: '=',
  neq: '<>',
  gt: '>',
  gte: '>=',
  lt: '<',
  lte: '<=',
  like: 'like',
  ilike: 'ilike',
  isdistinct: 'is distinct from',
  cs: '@>',
  cd: '<@',
  ov: '&&',
  sl: '<<',
  sr: '>>',
  nxr: '&<',
  nxl: '&>',
  adj: '-|-',
};
const searches: Record<string, string> = {
  fts: 'to_tsquery',
  plfts: 'plainto_tsquery',
  phfts: 'phraseto_tsquery',
  wfts: 'websearch_to_tsquery',
};
const states = ['null', 'not_null', 'true', 'false', 'unknown'];

const arrayOf = (values: string[]) =>
  quoted(`{${values.map((value) => `"${value.replace(/["\\]/g, '\\$&')}"`).join()}}`);

/** Type names that are SQL keywords, which Postgres would not find in quotes. */
const types = new Map([
  ['int', 'int4'],
  ['integer', 'int4'],
  ['bigint', 'int8'],
  ['smallint', 'int2'],
  ['real', 'float4'],
  ['float', 'float8'],
  ['double precision', 'float8'],
  ['boolean', 'bool'],
  ['decimal', 'numeric'],
  ['timestamp with time zone', 'timestamptz'],
]);
const cast = (sql: string, type?: string) => {
  if (!type) return sql;
  const [, name = type, list = ''] = /^(.*?)(\[\])?$/.exec(type) ?? [];
  return `cast(${sql} as ${quotedName(types.get(name.toLowerCase()) ?? name)}${list})`;
};

/** The rows that a level reads. */
interface Source {
  /** The SQL of a table, a function call or another part of the statement. */
  sql: string;
  alias: string;
  table: Pick<Table, 'name' | 'columns'>;
}

export const tableSource = (table: Table, alias = table.name): Source => ({
  sql: `public.${quotedName(table.name)}`,
  alias,
  table,
});

interface OuterRow {
  source: Source;
  relation: Relation;
}

/** SQL that checks whether an embedded table has rows for the current row, or undefined without such a table. */
type Presence = (name: string) => string | undefined;

/** Builds the SQL of one request. Each embedded table is a joined subquery that returns one JSON value per row. */
export class Builder {
  private aliases = 0;
  private searchLength = 0;
  /** The columns that the query needs from each source. */
  private used = new Map<Source, Set<string>>();

  constructor(private schema: Schema) {}

  private use(source: Source, names: string[]) {
    const used = this.used.get(source) ?? new Set();
    for (const name of names) used.add(name);
    this.used.set(source, used);
  }

  columnsOf(source: Source) {
    return [...(this.used.get(source) ?? [])];
  }

  private column(source: Source, { name, path }: Field) {
    const type = source.table.columns.find((column) => column.name === name)?.type;
    // If there is no such column, Postgres would treat `row.name` as a call of the function `name`.
    if (!type) throw new RestError(400, '42703', `column ${source.alias}.${name} does not exist`);
    this.use(source, [name]);
    const column = `${quotedName(source.alias)}.${quotedName(name)}`;
    if (path.length === 0) return column;
    const steps = path.map(({ arrow, key }) => arrow + (/^-?\d{1,9}$/.test(key) ? key : quoted(key)));
    return (type === 'json' || type === 'jsonb' ? column : `to_jsonb(${column})`) + steps.join('');
  }

  /** Limits the total length of searched texts. Every search adds a fixed cost, however short it is. */
  private limitSearches(texts: string | string[]) {
    for (const text of [texts].flat()) this.searchLength += text.length + 10;
    if (this.searchLength > MAX_SEARCH_LENGTH) throw tooMuch(`${MAX_SEARCH_LENGTH} characters to search for`);
  }

  condition(source: Source, condition: Condition, presence?: Presence): string {
    if (condition.kind !== 'filter') {
      const parts = condition.parts.map((part) => this.condition(source, part, presence));
      return `${condition.not ? 'not ' : ''}(${parts.join(` ${condition.kind} `)})`;
    }
    const { field, operator, option, value, not } = condition;
    const negated = (text: string) => (not ? `not (${text})` : text);
    const present = operator === 'is' && value === 'null' && presence?.(field.name);
    if (present) return not ? present : `not (${present})`;
    const column = this.column(source, field);
    if (operator === 'is') {
      const state = String(value).toLowerCase();
      if (states.includes(state)) return negated(`${column} is ${state.replace('_', ' ')}`);
      const message = `"failed to parse filter (is.${value})" (line 1, column 4)`;
      throw new RestError(400, 'PGRST100', message, `unexpected value expecting ${states.join(', ')}`);
    }
    if (operator === 'in') return negated(`${column} = any (${arrayOf(value as string[])})`);
    const search = searches[operator];
    if (search || operator === 'like' || operator === 'ilike') this.limitSearches(value);
    if (search) {
      const config = option ? `${quoted(option)}, ` : '';
      const isVector = source.table.columns.find(({ name }) => name === field.name)?.type === 'tsvector';
      const vector = isVector ? column : `to_tsvector(${config}${column})`;
      return negated(`${vector} @@ ${search}(${config}${quoted(String(value))})`);
    }
    const wild = (text: string) => (operator === 'like' || operator === 'ilike' ? text.replaceAll('*', '%') : text);
    const right = Array.isArray(value) ? `${option} (${arrayOf(value.map(wild))})` : quoted(wild(value));
    return negated(`${column} ${comparisons[operator]} ${right}`);
  }

  private order(source: Source, level: Level, { field, of, words }: Order) {
    if (!of) return [this.column(source, field), ...words].join(' ');
    const embed = level.embeds.get(of);
    if (!embed?.relation.toOne) {
      const details = `'${source.table.name}' and '${of}' do not form a many-to-one or one-to-one relationship`;
      throw new RestError(400, 'PGRST118', `A related order on '${of}' is not possible`, details);
    }
    const other = tableSource(this.schema.tables.get(embed.relation.to)!, `${of}_${++this.aliases}`);
    const { from, conditions } = this.sourceOf(other, { source, relation: embed.relation });
    return [`(select ${this.column(other, field)} from ${from} where ${conditions.join(' and ')})`, ...words].join(' ');
  }

  /** The source and the conditions of a level. An embedded level only reads the rows that belong to the outer row. */
  private sourceOf(inner: Source, around?: OuterRow) {
    const from = `${inner.sql} as ${quotedName(inner.alias)}`;
    if (!around) return { from, conditions: [] };
    const { source, relation } = around;
    this.use(source, relation.here);
    const equal = (left: string, a: string[], right: string, b: string[]) =>
      a.map((name, i) => `${quotedName(left)}.${quotedName(name)} = ${quotedName(right)}.${quotedName(b[i]!)}`);
    if (!relation.between) return { from, conditions: equal(inner.alias, relation.there, source.alias, relation.here) };
    const { table, toHere, toThere } = relation.between;
    const middle = `${table}_${++this.aliases}`;
    return {
      from: `public.${quotedName(table)} as ${quotedName(middle)}, ${from}`,
      conditions: [
        ...equal(middle, toHere, source.alias, relation.here),
        ...equal(middle, toThere, inner.alias, relation.there),
      ],
    };
  }

  private output(source: Source, item: Item, embeds: Map<string, string>) {
    if (item.kind === 'all') {
      this.use(
        source,
        source.table.columns.map(({ name }) => name),
      );
      return { sql: `${quotedName(source.alias)}.*` };
    }
    if (item.kind === 'embed') return { sql: embeds.get(item.alias ?? item.target) };
    const { field, sum } = item;
    const hasColumn = source.table.columns.some(({ name }) => name === field.name);
    // `count` is the number of rows unless a column has that name. Unlike other aggregates, it is always allowed.
    const isCount = field.name === '*' || (field.name === 'count' && !hasColumn);
    if (sum && !this.schema.aggregates)
      throw new RestError(400, 'PGRST123', 'Use of aggregate functions is not allowed');
    const column = isCount ? 'count(*)' : cast(this.column(source, field), item.cast);
    const key = field.path.findLast((step) => !/^-?\d+$/.test(step.key))?.key ?? field.name;
    const name = quotedName(item.alias ?? sum ?? key);
    if (isCount || sum)
      return { sql: `${cast(isCount ? column : `${sum}(${column})`, item.sumCast)} as ${name}`, isSum: true };
    return { sql: `${column} as ${name}`, group: column };
  }

  /** Returns the query for the rows of a level, and one that counts all of them. */
  select(source: Source, level: Level, most: number | undefined = MAX_ROWS, around?: OuterRow) {
    const joins: string[] = [];
    const outputs = new Map<string, string>();
    const present = new Map<string, string>();
    for (const [name, embed] of level.embeds) {
      const alias = `"~${++this.aliases}"`;
      const { to, toOne } = embed.relation;
      const other = tableSource(this.schema.tables.get(to)!, `${to}_${this.aliases}`);
      const { rows } = this.select(other, embed, MAX_ROWS, { source, relation: embed.relation });
      const list = `select coalesce(json_agg("~row"), '[]') as list, count(*) as size from (${rows}) as "~row"`;
      joins.push(`left join lateral (${toOne ? rows : list}) as ${alias} on true`);
      present.set(name, toOne ? `${alias} is distinct from null` : `${alias}.size > 0`);
      if (embed.items.length === 0) continue;
      const value = toOne ? `row_to_json(${alias})` : `${alias}.list`;
      outputs.set(name, embed.spread ? `${alias}.*` : `${value} as ${quotedName(name)}`);
    }
    let isFilteredByEmbeds = false;
    const presence: Presence = (name) => {
      isFilteredByEmbeds ||= present.has(name);
      return present.get(name);
    };
    const { from, conditions } = this.sourceOf(source, around);
    conditions.push(...level.filters.map((filter) => this.condition(source, filter, presence)));
    for (const [name, { inner }] of level.embeds) if (inner) conditions.push(presence(name)!);

    const columns = level.items.map((item) => this.output(source, item, outputs)).filter(({ sql }) => sql);
    const groups = columns.some(({ isSum }) => isSum) ? columns.flatMap(({ group }) => group ?? []) : [];
    const orders = level.orders.map((order) => this.order(source, level, order));
    const limit = Math.min(level.limit ?? Infinity, most);
    const where = conditions.length > 0 ? ` where ${conditions.join(' and ')}` : '';
    const grouped = groups.length > 0 ? ` group by ${groups.join(', ')}` : '';
    return {
      rows: [
        `select ${columns.map(({ sql }) => sql).join(', ') || '1 as "~"'} from ${[from, ...joins].join(' ')}${where}${grouped}`,
        orders.length > 0 && `order by ${orders.join(', ')}`,
        limit < Infinity && `limit ${limit}`,
        level.offset > 0 && `offset ${level.offset}`,
      ]
        .filter(Boolean)
        .join(' '),
      total: `select count(*) from (select from ${[from, ...(isFilteredByEmbeds ? joins : [])].join(' ')}${where}${grouped}) as "~all"`,
    };
  }
}
