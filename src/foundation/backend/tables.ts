import type { Database, Json } from '../database';

/** JSON columns have their own types in the app, and triggers fill columns that the app leaves out. */
// biome-ignore lint/suspicious/noExplicitAny: JSON is read and written as whatever the app keeps in it
type Columns<Row> = { [Name in keyof Row]: NonNullable<Json> extends Row[Name] ? any : Row[Name] };

type Tables = Database['public']['Tables'];

/** The database's types for the client, so that a wrong table or column does not compile. */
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
