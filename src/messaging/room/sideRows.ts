import { replaceFor } from '../mergeMessages';

/**
 * The rows of one kind that hang on the messages of an open chat, such as its reactions. What the live feed tells wins over
 * rows that were asked for before.
 */
export class SideRows<Row extends { message_id: string }> {
  rows: Row[] = [];
  /** For each load on its way, the rows of which the live feed has told since. */
  private readonly loads = new Set<Set<string>>();

  constructor(
    private readonly load: (messageIds: string[]) => Promise<Row[]>,
    /** There is one row of each name. */
    private readonly nameOf: (row: Row) => string,
    private readonly changed: (rows: Row[]) => void,
    private readonly failed: () => void,
  ) {}

  readonly set = (next: Row[] | ((held: Row[]) => Row[])): void => {
    const rows = typeof next === 'function' ? next(this.rows) : next;
    if (rows === this.rows) return;
    this.rows = rows;
    this.changed(rows);
  };

  receive(row: Row, gone: boolean): void {
    const name = this.nameOf(row);
    for (const overtaken of this.loads) overtaken.add(name);
    const others = this.rows.filter((held) => this.nameOf(held) !== name);
    if (!gone) this.set([...others, row]);
    else if (others.length < this.rows.length) this.set(others);
  }

  /** Rows that cannot be loaded stay as they were. */
  async reload(messageIds: string[]): Promise<void> {
    if (!messageIds.length) return;
    const overtaken = new Set<string>();
    this.loads.add(overtaken);
    try {
      const loaded = await this.load(messageIds);
      const isTold = (row: Row) => overtaken.has(this.nameOf(row));
      const known = new Map(this.rows.map((row) => [JSON.stringify(row), row]));
      const fresh = loaded.filter((row) => !isTold(row)).map((row) => known.get(JSON.stringify(row)) ?? row);
      const told = this.rows.filter(isTold);
      const rows = [
        ...replaceFor(
          this.rows.filter((row) => !isTold(row)),
          messageIds,
          fresh,
        ),
        ...told,
      ];
      const held = new Set(this.rows);
      if (rows.length !== held.size || rows.some((row) => !held.has(row))) this.set(rows);
    } catch {
      this.failed();
    } finally {
      this.loads.delete(overtaken);
    }
  }
}
