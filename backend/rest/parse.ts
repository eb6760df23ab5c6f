/*
 * Turns the text of URL parameters into plain trees of items, orders and conditions, from which
 * the SQL is built later. Each exported parse function creates a `Reader`, whose methods share one
 * position and move it forward as they recognize text. What does not fit ends in `fail`, which
 * throws a 400 error with the position reached. `end` then makes sure that nothing is left over.
 * Columns and tables are not looked up here, so a parsed name may not exist.
 */
import { RestError } from './errors.ts';

/** A column, or a value inside a JSON column. */
export interface Field {
  name: string;
  path: { arrow: '->' | '->>'; key: string }[];
}

/**
 * `cast` applies to the column before aggregation and `sumCast` to the result:
 * `price::int4.sum()::text` has both. An embed with no `items` still joins its table but adds
 * nothing to the output.
 */
export type Item =
  | { kind: 'all' }
  | { kind: 'column'; alias?: string; field: Field; cast?: string; sum?: string; sumCast?: string }
  | { kind: 'embed'; alias?: string; spread: boolean; target: string; hint?: string; inner: boolean; items: Item[] };

export interface Order {
  field: Field;
  /** The embedded table to which the column belongs. */
  of?: string;
  /**
   * Ready for SQL, such as `desc` or `nulls last`. They are inserted there without quoting, so
   * only fixed words may get in here.
   */
  words: string[];
}

export type Condition =
  | { kind: 'and' | 'or'; not: boolean; parts: Condition[] }
  | { kind: 'filter'; not: boolean; field: Field; operator: string; option?: string; value: string | string[] };

const sums = ['sum', 'avg', 'min', 'max', 'count'];
/** Leaves out `match` and `imatch` of the hosted service, because a crafted pattern could block the server forever. */
const operators = [
  ['eq', 'neq', 'gt', 'gte', 'lt', 'lte', 'like', 'ilike', 'in', 'is', 'isdistinct'],
  ['fts', 'plfts', 'phfts', 'wfts', 'cs', 'cd', 'ov', 'sl', 'sr', 'nxr', 'nxl', 'adj'],
].flat();

/** Far more than any real request needs, and far less than exhausts the stack of Postgres. */
const MAX_NESTING = 100;

/** Refuses a parameter with too many nested brackets, whether of embedded tables, filter groups or JSON. */
export function checkNesting(text: string) {
  // All kinds of brackets share one count, and those inside quotes count as well. The 100th open
  // bracket passes, the 101st is refused.
  let open = 0;
  for (const [bracket] of text.matchAll(/[([{}\])]/g)) {
    open += '([{'.includes(bracket) ? 1 : -1;
    if (open > MAX_NESTING) throw new RestError(400, '54000', 'The query is too complex: it is nested too deep');
  }
}

/** Parses one parameter from left to right. */
class Reader {
  private at = 0;

  constructor(
    private text: string,
    private what: string,
  ) {}

  /** Consumes the text if it comes next. */
  take(wanted: string) {
    if (!this.text.startsWith(wanted, this.at)) return false;
    this.at += wanted.length;
    return true;
  }

  /** Consumes what the pattern matches here. The pattern must be sticky. */
  match(pattern: RegExp) {
    pattern.lastIndex = this.at;
    const found = pattern.exec(this.text);
    // Without a match the position stays, so the caller can try something else at the same place.
    if (found) this.at += found[0].length;
    return found;
  }

  need(wanted: string) {
    if (!this.take(wanted)) this.fail(`"${wanted}"`);
  }

  get isAtEnd() {
    return this.at >= this.text.length;
  }

  fail(expected: string): never {
    const next = this.isAtEnd ? 'end of input' : JSON.stringify(this.text[this.at]);
    const message = `"failed to parse ${this.what} (${this.text})" (line 1, column ${this.at + 1})`;
    throw new RestError(400, 'PGRST100', message, `unexpected ${next} expecting ${expected}`);
  }

  /**
   * Returns undefined if no quoted text comes next, but an empty string for `""`. Callers
   * therefore need `??` and not `||` to tell them apart.
   */
  quoted() {
    return this.match(/"((?:[^"\\]|\\.)*)"/suy)?.[1]?.replace(/\\(.)/gsu, '$1');
  }

  name(expected = 'field name') {
    // A hyphen belongs to the name unless `>` follows, so `first-name` is one name while
    // `data->key` stops before the arrow.
    const name = this.quoted() ?? this.match(/(?:[\p{L}\p{N}_$ ]|-(?!>))+/uy)?.[0].trim();
    return name || this.fail(expected);
  }

  field(): Field {
    const field: Field = { name: this.name(), path: [] };
    for (;;) {
      // The longer arrow is tried first, because `->` would also match the start of `->>`.
      const arrow = this.take('->>') ? '->>' : this.take('->') ? '->' : undefined;
      if (!arrow) return field;
      // Arrows are not brackets, so `checkNesting` does not limit them.
      if (field.path.length === MAX_NESTING) this.fail('a shorter path');
      field.path.push({ arrow, key: this.name('a key or index') });
    }
  }

  cast() {
    return this.take('::') ? this.match(/[a-z][\w ]*(\[\])?/iy)?.[0].trim() || this.fail('a type') : undefined;
  }

  items(): Item[] {
    const items: Item[] = [];
    do items.push(this.item());
    while (this.take(','));
    return items;
  }

  private item(): Item {
    this.match(/\s+/y);
    if (this.take('*')) return { kind: 'all' };
    const spread = this.take('...');
    let alias: string | undefined;
    let field = this.field();
    // A single colon ends an alias, a double one starts a cast: `total:price::text` has the alias
    // `total`, while `price::text` has none.
    if (!spread && !this.text.startsWith('::', this.at) && this.take(':')) {
      alias = field.name;
      field = this.field();
    }
    const hints: string[] = [];
    while (this.take('!')) hints.push(this.name('a hint'));
    // Must come before the test for `(`, which would read `count()` as an embedded table named
    // `count`.
    if (field.name === 'count' && this.take('()')) {
      return { kind: 'column', alias, field: { name: '*', path: [] }, sum: 'count', sumCast: this.cast() };
    }
    if (this.take('(')) {
      const items = this.text[this.at] === ')' ? [] : this.items();
      this.need(')');
      // `inner` and `left` choose the kind of join. The first other word is the hint for finding
      // the relation.
      const hint = hints.find((one) => one !== 'inner' && one !== 'left');
      return { kind: 'embed', alias, spread, target: field.name, hint, inner: hints.includes('inner'), items };
    }
    if (spread || hints.length > 0) this.fail('"("');
    const cast = this.cast();
    if (!this.take('.')) return { kind: 'column', alias, field, cast };
    const sum = this.name('an aggregate');
    if (!sums.includes(sum)) this.fail(sums.join(', '));
    this.need('()');
    return { kind: 'column', alias, field, cast, sum, sumCast: this.cast() };
  }

  orders(): Order[] {
    const orders: Order[] = [];
    do {
      const field = this.field();
      const order: Order = { field, words: [] };
      // In `author(name).desc`, the first name turns out to be the embedded table, so it moves to
      // `of` and the column is read from the brackets.
      if (this.take('(')) {
        order.of = field.name;
        order.field = this.field();
        this.need(')');
      }
      while (this.take('.')) {
        const word =
          this.match(/asc|desc|nullsfirst|nullslast/y)?.[0] ?? this.fail('asc, desc, nullsfirst or nullslast');
        order.words.push({ nullsfirst: 'nulls first', nullslast: 'nulls last' }[word] ?? word);
      }
      orders.push(order);
    } while (this.take(','));
    return orders;
  }

  /** Parses the parts of `and=(…)` and `or=(…)`. */
  group(kind: 'and' | 'or', not: boolean): Condition {
    this.need('(');
    const parts: Condition[] = [];
    do {
      this.match(/\s+/y);
      // The bracket is required but not consumed, since `group` reads it itself. A column named
      // `or` still works, as in `or.eq.1`.
      const inner = this.match(/(not\.)?(and|or)(?=\()/y);
      if (inner) {
        parts.push(this.group(inner[2] as 'and' | 'or', inner[1] !== undefined));
      } else {
        const field = this.field();
        this.need('.');
        parts.push(this.filter(field, () => this.valueInGroup()));
      }
    } while (this.take(','));
    this.need(')');
    return { kind, not, parts };
  }

  private valueInGroup() {
    // A value in a group ends at a comma or closing bracket. Quoted text and an array such as
    // `{a,b}` are taken whole, so their commas do not split the group.
    const text = this.quoted() ?? this.match(/\{(?:"(?:[^"\\]|\\.)*"|[^"])*?\}(?=[,)])/suy)?.[0];
    // This pattern also matches nothing at all, so the result is never null and an empty value is
    // allowed.
    return text ?? this.match(/[^,)]*/suy)![0];
  }

  rest() {
    const rest = this.text.slice(this.at);
    this.at = this.text.length;
    return rest;
  }

  /**
   * Reads what follows the column, such as `not.eq.5` or `like(any).{a*,b*}`. The callback decides
   * where a single value ends: at the end of a URL parameter, or earlier inside a group.
   */
  filter(field: Field, value: () => string): Condition {
    const not = this.take('not.');
    const operator = this.match(/[a-z]+/y)?.[0] ?? '';
    if (!operators.includes(operator)) this.fail(`operator (${operators.join(', ')})`);
    const option = this.match(/\(([^()]+)\)/uy)?.[1];
    this.need('.');
    // For comparisons with a list, the SQL builder inserts `option` without quoting it. Only `any`
    // and `all` may therefore lead to a list here.
    const isList = operator === 'in' || option === 'any' || option === 'all';
    return {
      kind: 'filter',
      not,
      field,
      operator,
      option,
      value: isList ? this.list(operator === 'in' ? '()' : '{}') : value(),
    };
  }

  private list([open, close]: string) {
    this.need(open!);
    const values: string[] = [];
    // Without this check, `in.()` would give a list with one empty string instead of an empty
    // list.
    if (this.take(close!)) return values;
    do values.push(this.quoted() ?? this.match(close === ')' ? /[^,)]*/suy : /[^,}]*/suy)![0]);
    while (this.take(','));
    this.need(close!);
    return values;
  }

  /**
   * The argument is evaluated first, so the parsing is done by the time the position is checked.
   */
  end<T>(read: T): T {
    if (!this.isAtEnd) this.fail('end of input');
    return read;
  }
}

export function parseSelect(text: string): Item[] {
  // A missing or blank `select` means all columns.
  if (text.trim() === '') return [{ kind: 'all' }];
  const reader = new Reader(text, 'select parameter');
  return reader.end(reader.items());
}

export function parseOrder(text: string): Order[] {
  const reader = new Reader(text, 'order');
  return reader.end(reader.orders());
}

export function parseColumns(text: string): string[] {
  const reader = new Reader(text, 'columns parameter');
  const names: string[] = [];
  do names.push(reader.name());
  while (reader.take(','));
  return reader.end(names);
}

/** Parses one filter from the URL. `key` is a column, or `or` or `and`, which can be negated. */
export function parseFilter(key: string, text: string): Condition {
  const group = /^(not\.)?(and|or)$/.exec(key);
  const reader = new Reader(text, group ? 'logic tree' : 'filter');
  if (group) return reader.end(reader.group(group[2] as 'and' | 'or', group[1] !== undefined));
  // The key is parsed as well, since it can hold a path: `data->>age` with the text `gt.5`
  // compares a value inside a JSON column.
  const keys = new Reader(key, 'column');
  return reader.end(reader.filter(keys.end(keys.field()), () => reader.rest()));
}
