// Hands committed row changes to those who asked for them and may see the row.
import { quoted } from '../db/open.ts';
import type { Database, Row, RowChange } from '../db/types.ts';
import { askAs } from './access.ts';
import { type Condition, matches } from './filters.ts';
import type { Table, Tables } from './tables.ts';

/** On whose behalf the policies are asked: a role, and the claims as JSON text. */
export interface Caller {
  role: string;
  claims: string;
}

/** Someone who hears of row changes. `caller` is another object after they brought a new token. */
export interface Listener {
  caller: Caller;
  /** Takes the numbers of the subscriptions that fit, and the change as JSON text. */
  hear(ids: number[], change: string): void;
}

export interface Subscription {
  id: number;
  event: string;
  schema: string;
  /** Without one, all tables of the schema. */
  table?: string;
  conditions: Condition[];
  listener: Listener;
}

const name = (text: string) => `"${text.replaceAll('"', '""')}"`;
const keyOf = (table: Table, row: Row) => JSON.stringify(table.key.map((column) => row[column]));

interface Asker {
  ids: number[];
  /** As it was when the change came: a new token may arrive while the policies are asked. */
  caller: Caller;
}

interface Delivery {
  change: RowChange;
  table: Table;
  /** `schema.table`, quoted for SQL. */
  place: string;
  askers: Map<Listener, Asker>;
}

export class Changes {
  private subscriptions = new Set<Subscription>();
  private waiting: RowChange[] = [];
  private busy = false;

  constructor(
    private db: Database,
    private tables: Tables,
  ) {}

  add = (subscription: Subscription) => void this.subscriptions.add(subscription);
  remove = (subscription: Subscription) => void this.subscriptions.delete(subscription);

  /** What is committed while the last changes are being judged is judged together after them. */
  async take(changes: RowChange[]) {
    if (this.subscriptions.size === 0) return;
    this.waiting.push(...changes);
    if (this.busy) return;
    this.busy = true;
    while (this.waiting.length > 0) {
      try {
        await this.deliver(this.waiting.splice(0, 200));
      } catch (error) {
        console.error(`Row changes were not told: ${(error as Error).message}`);
      }
    }
    this.busy = false;
  }

  private async deliver(changes: RowChange[]) {
    const deliveries: Delivery[] = [];
    for (const change of changes) {
      const asked = [...this.subscriptions].filter(
        ({ event, schema, table }) =>
          schema === change.schema && (!table || table === change.table) && (event === '*' || event === change.type),
      );
      const table = asked.length > 0 ? await this.tables.find(change.schema, change.table) : null;
      if (!table) continue;
      const row = change.type === 'DELETE' ? change.old_record : change.record;
      const askers = new Map<Listener, Asker>();
      for (const { id, conditions, listener } of asked) {
        if (!matches(conditions, row, table.types)) continue;
        const { claims } = listener;
        const asker = askers.get(listener) ?? { ids: [], role: claims.role, claims: JSON.stringify(claims) };
        asker.ids.push(id);
        askers.set(listener, asker);
      }
      const place = `${name(change.schema)}.${name(change.table)}`;
      if (askers.size > 0) deliveries.push({ change, table, place, askers });
    }
    const seen = await this.seen(deliveries);
    for (const delivery of deliveries) {
      const texts = new Map<string, string>();
      for (const [listener, { ids, role, claims }] of delivery.askers) {
        if (!seen(claims, delivery)) continue;
        const text = texts.get(role) ?? changeText(delivery.change, delivery.table, role);
        texts.set(role, text);
        listener.hear(ids, text);
      }
    }
  }

  /** Asks the policies about all rows and callers at once. Gives who sees which row. */
  private async seen(deliveries: Delivery[]): Promise<(claims: string, delivery: Delivery) => boolean> {
    const wanted = new Map<string, { asker: Asker; delivery: Delivery; rows: Map<string, Row> }>();
    for (const delivery of deliveries) {
      const { change, table, place, askers } = delivery;
      // Nobody can look at a deleted row any more: everyone hears of its key, as on the hosted service.
      if (change.type === 'DELETE' || table.key.length === 0) continue;
      for (const asker of askers.values()) {
        const question = wanted.get(place + asker.claims) ?? { asker, delivery, rows: new Map() };
        question.rows.set(keyOf(table, change.record), change.record);
        wanted.set(place + asker.claims, question);
      }
    }
    if (wanted.size === 0) return (_, { change }) => change.type === 'DELETE';
    const questions = [...wanted.values()].map(({ asker: { role, claims }, delivery: { table, place }, rows }) => {
      const columns = table.key.map((column) => `t.${name(column)}`).join();
      const keys = [...rows.values()].map(
        (row) => `(${table.key.map((column) => quoted(String(row[column]))).join()})`,
      );
      const sql = `select jsonb_build_array(${columns}) from ${place} t where (${columns}) in (${keys.join()})`;
      return { role, claims, sql };
    });
    const answers = await askAs(this.db, questions);
    const found = new Map(
      [...wanted.keys()].map((key, i) => [key, new Set(answers[i]?.map((row) => JSON.stringify(row)))]),
    );
    return (claims, { change, table, place }) =>
      change.type === 'DELETE' || (found.get(place + claims)?.has(keyOf(table, change.record)) ?? false);
  }
}

/** The change as one role may read it: a column that it has no right to is left out. */
function changeText(
  { schema, table: place, type, commit_timestamp, record, old_record }: RowChange,
  table: Table,
  role: string,
) {
  const columns = table.columns.filter(({ readers }) => readers.includes(role));
  const only = (row: Row) =>
    Object.fromEntries(columns.filter((column) => column.name in row).map((column) => [column.name, row[column.name]]));
  return JSON.stringify({
    ...{ schema, table: place, type, commit_timestamp, errors: null },
    columns: columns.map((column) => ({ name: column.name, type: column.type })),
    record: only(record),
    old_record: only(old_record),
  });
}
