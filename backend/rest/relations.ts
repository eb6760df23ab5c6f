import { RestError } from './errors.ts';
import type { ForeignKey, Schema } from './schema.ts';

/** A relationship that leads from rows of one table to rows of another. */
export interface Relation {
  to: string;
  /** Each row leads to at most one other, which is returned as an object instead of a list. */
  toOne: boolean;
  /** Columns that must be equal. With a join table, `here` equals `toHere`, and `toThere` equals `there`. */
  here: string[];
  there: string[];
  between?: { table: string; toHere: string[]; toThere: string[] };
  /** Other names of the relation besides its table, and hints that distinguish it from other relations to the same table. */
  names: string[];
  hints: string[];
  description: Record<string, string>;
}

const list = (names: string[]) => names.join(', ');

function forward(key: ForeignKey): Relation {
  const names = [key.name, ...(key.columns.length === 1 ? key.columns : [])];
  const relationship = `${key.name} using ${key.table}(${list(key.columns)}) and ${key.to}(${list(key.toColumns)})`;
  const description = {
    cardinality: key.unique ? 'one-to-one' : 'many-to-one',
    embedding: `${key.table} with ${key.to}`,
    relationship,
  };
  return { to: key.to, toOne: true, here: key.columns, there: key.toColumns, names, hints: names, description };
}

function backward(key: ForeignKey): Relation {
  const hints = [key.name, ...(key.columns.length === 1 ? key.columns : [])];
  const relationship = `${key.name} using ${key.to}(${list(key.toColumns)}) and ${key.table}(${list(key.columns)})`;
  const description = {
    cardinality: key.unique ? 'one-to-one' : 'one-to-many',
    embedding: `${key.to} with ${key.table}`,
    relationship,
  };
  return {
    to: key.table,
    toOne: key.unique,
    here: key.toColumns,
    there: key.columns,
    names: [key.name],
    hints,
    description,
  };
}

function across(first: ForeignKey, second: ForeignKey): Relation {
  const relationship = `${first.table} using ${first.name}(${list(first.columns)}) and ${second.name}(${list(second.columns)})`;
  return {
    to: second.to,
    toOne: false,
    here: first.toColumns,
    there: second.toColumns,
    between: { table: first.table, toHere: first.columns, toThere: second.columns },
    names: [],
    hints: [first.table],
    description: { cardinality: 'many-to-many', embedding: `${first.to} with ${second.to}`, relationship },
  };
}

/** Finds the relationship that `target!hint` refers to in rows of `table`: by a table, a foreign key or its column. */
export function findRelation(schema: Schema, table: string, target: string, hint?: string): Relation {
  const { foreignKeys, tables } = schema;
  const from = foreignKeys.filter((key) => key.table === table).map(forward);
  const to = foreignKeys.filter((key) => key.to === table).map(backward);
  const through = foreignKeys
    .filter((first) => first.to === table)
    .flatMap((first) =>
      foreignKeys
        .filter((second) => second !== first && second.table === first.table)
        .filter((second) =>
          [...first.columns, ...second.columns].every((name) => tables.get(first.table)?.key.includes(name)),
        )
        .map((second) => across(first, second)),
    );
  const found = [...from, ...to, ...through]
    .filter((relation) => relation.to === target || relation.names.includes(target))
    .filter((relation) => !hint || relation.hints.includes(hint));
  if (found.length === 1) return found[0]!;
  if (found.length === 0) {
    const where = `'${table}' and '${target}'${hint ? ` using the hint '${hint}'` : ''} in the schema 'public'`;
    throw new RestError(
      400,
      'PGRST200',
      `Could not find a relationship between '${table}' and '${target}' in the schema cache`,
      `Searched for a foreign key relationship between ${where}, but no matches were found.`,
    );
  }
  const choices = found.map((relation) => `'${target}!${relation.hints[0]}'`).join(', ');
  throw new RestError(
    300,
    'PGRST201',
    `Could not embed because more than one relationship was found for '${table}' and '${target}'`,
    found.map((relation) => relation.description),
    `Try changing '${target}' to one of the following: ${choices}. Find the desired relationship in the 'details' key.`,
  );
}
