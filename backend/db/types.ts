/** The claims of a verified access token, which the database gets as `request.jwt.claims`. */
export interface Claims {
  role: 'anon' | 'authenticated' | 'service_role';
  sub?: string;
  session_id?: string;
  email?: string;
  exp?: number;
  [name: string]: unknown;
}

/** A row from Postgres. Dates and numbers keep the text form that the hosted service sends. */
export type Row = Record<string, unknown>;

/** A database error with the fields that clients receive. */
export interface DatabaseError extends Error {
  code: string;
  detail?: string;
  hint?: string;
}

/** One committed row change for the live feed. Ids increase within one run. */
export interface RowChange {
  id: number;
  schema: string;
  table: string;
  type: 'INSERT' | 'UPDATE' | 'DELETE';
  commit_timestamp: string;
  record: Row;
  old_record: Row;
}

/**
 * The only access to the database. Each call is one transaction, which is rolled back as a whole if a statement fails.
 * The embedded database runs calls one after another. After each commit, all `onChanges` listeners get its row changes.
 */
export interface Database {
  /** Runs SQL with the caller's role and claims. Returns the rows of each statement in order. */
  asCaller(claims: Claims, sql: string, options?: { readOnly?: boolean }): Promise<Row[][]>;
  /** Like `asCaller`, but always rolled back. Use it to check whether a caller may do something. */
  probe(claims: Claims, sql: string): Promise<Row[][]>;
  /** Runs SQL as the role that owns the project's tables, as cron jobs do. */
  asOwner(sql: string): Promise<Row[][]>;
  /** Runs one statement with parameters as the system itself, which bypasses row security. */
  system<T extends Row = Row>(sql: string, params?: unknown[]): Promise<T[]>;
  onChanges(listener: (changes: RowChange[]) => void): () => void;
  /** Calls `heard` for each `pg_notify` on a channel, after the commit. */
  listen(channel: string, heard: (text: string) => void): Promise<void>;
  close(): Promise<void>;
}
