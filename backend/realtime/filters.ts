// Filters of row changes, such as `chat_id=eq.5` or `state=not.in.(draft,"a,b"),amount=gt.10`.
import type { Row } from '../db/types.ts';

const OPERATORS = ['eq', 'neq', 'lt', 'lte', 'gt', 'gte', 'in', 'is', 'isdistinct'] as const;
type Operator = (typeof OPERATORS)[number];

export interface Condition {
  column: string;
  operator: Operator;
  not: boolean;
  values: string[];
}

/** Splits the text at commas outside of quotes and brackets. */
function cut(text: string): string[] {
  const parts: string[] = [];
  let start = 0;
  let depth = 0;
  let quoted = false;
  for (let i = 0; i < text.length; i++) {
    const char = text[i];
    if (quoted && char === '\\') i++;
    else if (char === '"') quoted = !quoted;
    else if (quoted) continue;
    else if (char === '(') depth++;
    else if (char === ')') depth--;
    else if (char === ',' && depth === 0) {
      parts.push(text.slice(start, i));
      start = i + 1;
    }
  }
  parts.push(text.slice(start));
  return parts;
}

const unquote = (text: string) =>
  text.length > 1 && text.startsWith('"') && text.endsWith('"') ? text.slice(1, -1).replace(/\\(.)/g, '$1') : text;

/** Returns null for an invalid filter, because the client must get an error instead of every row. */
export function readFilter(text: string): Condition[] | null {
  if (text === '') return [];
  const conditions: Condition[] = [];
  for (const part of cut(text)) {
    const [, column, not, operator, value] = /^([^=]+)=(not\.)?([a-z]+)\.(.*)$/s.exec(part) ?? [];
    const known = OPERATORS.find((name) => name === operator);
    if (!column || !known || value === undefined) return null;
    if (known === 'in' && !/^\(.+\)$/s.test(value)) return null;
    if (known === 'is' && !/^(null|true|false|unknown)$/.test(value)) return null;
    const values = known === 'in' ? cut(value.slice(1, -1)) : [value];
    conditions.push({ column, operator: known, not: not !== undefined, values: values.map(unquote) });
  }
  return conditions;
}

const isNumber = (type: string) => /^(int[248]|float[48]|numeric|oid)$/.test(type);
const isTime = (type: string) => /^(timestamp|timestamptz|date)$/.test(type);

/** Negative, zero or positive if the row's value is smaller, equal or greater. NaN if they cannot be compared. */
function compare(type: string, found: unknown, asked: string): number {
  if (isNumber(type)) return Number(found) - Number(asked);
  if (isTime(type)) return Date.parse(String(found)) - Date.parse(asked);
  const text = typeof found === 'object' ? JSON.stringify(found) : String(found);
  const other = type === 'bool' ? String(/^t/i.test(asked)) : type === 'uuid' ? asked.toLowerCase() : asked;
  return text === other ? 0 : text < other ? -1 : 1;
}

function holds({ operator, values }: Condition, type: string, found: unknown): boolean | null {
  const asked = values[0] ?? '';
  if (operator === 'is') return asked === 'null' || asked === 'unknown' ? found === null : String(found) === asked;
  if (operator === 'isdistinct') {
    return found === null || asked === 'null'
      ? (found === null) !== (asked === 'null')
      : compare(type, found, asked) !== 0;
  }
  // As in SQL, a comparison with null is neither true nor false, and so is its negation.
  if (found === null || found === undefined) return null;
  if (operator === 'in') return values.some((value) => compare(type, found, value) === 0);
  const order = compare(type, found, asked);
  switch (operator) {
    case 'eq':
      return order === 0;
    case 'neq':
      return order !== 0;
    case 'lt':
      return order < 0;
    case 'lte':
      return order <= 0;
    case 'gt':
      return order > 0;
    case 'gte':
      return order >= 0;
  }
}

/** `types` contains the type of each column. A condition on a column that the row does not have never matches. */
export function matches(conditions: Condition[], row: Row, types: Map<string, string>): boolean {
  return conditions.every((condition) => {
    if (!(condition.column in row)) return false;
    const held = holds(condition, types.get(condition.column) ?? 'text', row[condition.column]);
    return held !== null && held !== condition.not;
  });
}
