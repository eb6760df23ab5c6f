import { quoted } from '../db/quote.ts';
import type { Database, Row } from '../db/types.ts';
import { askAs } from './access.ts';
import { identifier, type Table } from './tables.ts';

/** The role and the claims (as JSON text) with which the policies are checked. */
export interface Caller {
  role: string;
  claims: string;
  /** The user id in the claims. */
  person: string | undefined;
}

interface Question {
  caller: Caller;
  table: Table;
  /** The primary keys of the rows, by their JSON text. */
  keys: Map<string, unknown[]>;
}

const keyOf = (table: Table, row: Row) => table.key.map((column) => row[column]);
const list = (values: string[]) => `(${values.join()})`;

/** Finds out which callers may see which rows. It collects all of them first and then checks them in one query. */
export class Visibility {
  private questions = new Map<string, Question>();
  private answers = new Map<string, Set<string>>();

  private id = (caller: Caller, table: Table) => `${table.name} ${caller.role} ${caller.claims}`;

  add(caller: Caller, table: Table, row: Row) {
    const id = this.id(caller, table);
    const question = this.questions.get(id) ?? { caller, table, keys: new Map() };
    const key = keyOf(table, row);
    question.keys.set(JSON.stringify(key), key);
    this.questions.set(id, question);
  }

  async ask(db: Database) {
    const questions = [...this.questions.values()].map(({ caller, table, keys }) => {
      const columns = list(table.key.map((column) => `t.${identifier(column)}`));
      const rows = [...keys.values()].map((key) => list(key.map((value) => quoted(String(value)))));
      const sql = `select jsonb_build_array${columns} from ${table.name} t where ${columns} in ${list(rows)}`;
      return { role: caller.role, claims: caller.claims, sql };
    });
    if (questions.length === 0) return;
    const answers = await askAs(db, questions);
    for (const [i, id] of [...this.questions.keys()].entries()) {
      this.answers.set(id, new Set(answers[i]?.map((key) => JSON.stringify(key))));
    }
  }

  sees = (caller: Caller, table: Table, row: Row) =>
    this.answers.get(this.id(caller, table))?.has(JSON.stringify(keyOf(table, row))) ?? false;
}
