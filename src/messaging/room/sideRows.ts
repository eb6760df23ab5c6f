import { replaceFor } from '../mergeMessages';

/**
 * Rows of one kind that belong to the messages of an open chat, such as its reactions. Rows from the live feed win over
 * the responses to earlier requests.
 */
export class SideRows<Row extends { message_id: string }> {
  rows: Row[] = [];
  /** For each running request, the rows that the live feed has changed since. */
  private readonly loads = new Set<Set<string>>();

  constructor(
    private readonly load: (messageIds: string[]) => Promise<Row[]>,
    /** The unique key of a row. */
    private readonly keyOf: (row: Row) => string,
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
    const name = this.keyOf(row);
    for (const overtaken of this.loads) overtaken.add(name);
    const others = this.rows.filter((held) => this.keyOf(held) !== name);
    if (!gone) this.set([...others, row]);
    else if (others.length < this.rows.length) this.set(others);
  }

  /** Resolves to whether the rows were loaded. Otherwise they stay as they were. */
  async reload(messageIds: string[]): Promise<boolean> {
    if (!messageIds.length) return true;
    const overtaken = new Set<string>();
    this.loads.add(overtaken);
    try {
      const loaded = await this.load(messageIds);
      const isOvertaken = (row: Row) => overtaken.has(this.keyOf(row));
      const known = new Map(this.rows.map((row) => [JSON.stringify(row), row]));
      const fresh = loaded.filter((row) => !isOvertaken(row)).map((row) => known.get(JSON.stringify(row)) ?? row);
      const newer = this.rows.filter(isOvertaken);
      const rows = [
        ...replaceFor(
          this.rows.filter((row) => !isOvertaken(row)),
          messageIds,
          fresh,
        ),
        ...newer,
      ];
      const held = new Set(this.rows);
      if (rows.length !== held.size || rows.some((row) => !held.has(row))) this.set(rows);
      return true;
    } catch {
      this.failed();
      return false;
    } finally {
      this.loads.delete(overtaken);
    }
  }
}
