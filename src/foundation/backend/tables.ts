import type { Database, Json } from '../database';

/** What is JSON in the database has types of its own in the app; triggers fill columns that the app leaves out. */
// biome-ignore lint/suspicious/noExplicitAny: JSON is read and written as whatever the app keeps in it
type Columns<Row> = { [Name in keyof Row]: NonNullable<Json> extends Row[Name] ? any : Row[Name] };

type Tables = Database['public']['Tables'];

/** The database as the client sees it: a wrong table or column does not compile. */
export interface AppDatabase {
  public: Omit<Database['public'], 'Tables'> & {
    Tables: {
      [Name in keyof Tables]: {
        Row: Columns<Tables[Name]['Row']>;
        Insert: Partial<Columns<Tables[Name]['Insert']>>;
        Update: Columns<Tables[Name]['Update']>;
        Relationships: Tables[Name]['Relationships'];
      };
    };
  };
}
