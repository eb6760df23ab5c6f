/** What a verified access token says of its bearer; handed to the database as `request.jwt.claims`. */
export interface Claims {
  role: 'anon' | 'authenticated' | 'service_role';
  sub?: string;
  session_id?: string;
  email?: string;
  exp?: number;
  [name: string]: unknown;
}

/** A row as Postgres made it; dates and numbers keep the text form that the hosted service sends. */
export type Row = Record<string, unknown>;

/** An error of the database with the fields that clients are shown. */
export interface DatabaseError extends Error {
  code: string;
  detail?: string;
  hint?: string;
}

/** One committed row change, as the live feed hands it on. Ids are ever rising within one run. */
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
 * The one way to the embedded database. Requests run one after another; each call is one transaction, rolled back as
 * a whole when a statement fails. After a commit the row changes it made are handed to every `onChanges` listener.
 */
export interface Database {
  /** Runs the SQL text with the caller's role and claims; gives the rows of each statement in order. */
  asCaller(claims: Claims, sql: string, options?: { readOnly?: boolean }): Promise<Row[][]>;
  /** The same, always rolled back: to find out whether a caller may do something. */
  probe(claims: Claims, sql: string): Promise<Row[][]>;
  /** Runs the SQL text as the role that owns the project's tables, as timed jobs do. */
  asOwner(sql: string): Promise<Row[][]>;
  /** Runs one statement with parameters as the system itself, past row security. */
  system<T extends Row = Row>(sql: string, params?: unknown[]): Promise<T[]>;
  onChanges(listener: (changes: RowChange[]) => void): () => void;
  /** Hears what SQL says with `pg_notify` on a channel, once it is committed. */
  listen(channel: string, heard: (text: string) => void): Promise<void>;
  close(): Promise<void>;
}
