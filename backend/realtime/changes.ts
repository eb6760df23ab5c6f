// Delivers committed row changes to the subscribers who may see the row.
import type { Database, Row, RowChange } from '../db/types.ts';
import { findAudience } from './audience.ts';
import { type Condition, matches } from './filters.ts';
import type { Table, Tables } from './tables.ts';
import { type Caller, Visibility } from './visibility.ts';

/** A receiver of row changes. `caller` is replaced when the client sends a new token. */
interface Listener {
  caller: Caller;
  /** Gets the ids of the matching subscriptions, and the change as JSON text. */
  hear(ids: number[], change: string): void;
}

export interface Subscription {
  id: number;
  event: string;
  schema: string;
  /** If missing, all tables of the schema. */
  table?: string;
  /** If missing, all columns that the listener may read. */
  columns?: string[];
  conditions: Condition[];
  listener: Listener;
}

/** A listener with its caller at the time of the change: a new token may arrive while the policies are checked. */
interface Recipient {
  listener: Listener;
  caller: Caller;
  columns?: string[];
  ids: number[];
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

  /** Changes that are committed while a batch is being checked form the next batch. */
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
    const deliveries: { change: RowChange; table: Table; recipients: Recipient[] }[] = [];
    for (const change of changes) {
      const asked = [...this.subscriptions].filter(
        ({ event, schema, table }) =>
          schema === change.schema && (!table || table === change.table) && (event === '*' || event === change.type),
      );
      const table = asked.length > 0 ? await this.tables.find(change.schema, change.table) : null;
      if (!table) continue;
      const row = change.type === 'DELETE' ? change.old_record : change.record;
      /** One entry for each selection of columns. */
      const recipients = new Map<Listener, Recipient[]>();
      for (const { id, columns, conditions, listener } of asked) {
        if (!matches(conditions, row, table.types)) continue;
        const own = recipients.get(listener) ?? [];
        const known = own.find((recipient) => `${recipient.columns}` === `${columns}`);
        if (known) known.ids.push(id);
        else recipients.set(listener, [...own, { listener, caller: listener.caller, columns, ids: [id] }]);
      }
      deliveries.push({ change, table, recipients: [...recipients.values()].flat() });
    }
    const mayConcern = await findAudience(this.db, deliveries);
    const visibility = new Visibility();
    for (const { change, table, recipients } of deliveries) {
      if (change.type === 'DELETE') continue;
      for (const { caller } of recipients) if (mayConcern(change, caller)) visibility.add(caller, table, change.record);
    }
    await visibility.ask(this.db);
    for (const { change, table, recipients } of deliveries) {
      const texts = new Map<string, string>();
      for (const { listener, caller, columns, ids } of recipients) {
        // Access rules can't be checked for a deleted row, so its key is sent to everyone, as on the hosted service.
        if (change.type !== 'DELETE' && !visibility.sees(caller, table, change.record)) continue;
        const kind = `${caller.role} ${columns}`;
        const text = texts.get(kind) ?? changeText(change, table, caller.role, columns);
        texts.set(kind, text);
        listener.hear(ids, text);
      }
    }
  }
}

/** The change as JSON text for one role, without columns that the role may not read or that were not selected. */
function changeText(
  { schema, table: place, type, commit_timestamp, record, old_record }: RowChange,
  table: Table,
  role: string,
  asked?: string[],
) {
  const columns = table.columns.filter(
    ({ name, readers }) => readers.includes(role) && (!asked || asked.includes(name)),
  );
  const only = (row: Row) =>
    Object.fromEntries(columns.filter((column) => column.name in row).map((column) => [column.name, row[column.name]]));
  return JSON.stringify({
    schema,
    table: place,
    type,
    commit_timestamp,
    errors: null,
    columns: columns.map((column) => ({ name: column.name, type: column.type })),
    record: only(record),
    old_record: only(old_record),
  });
}
