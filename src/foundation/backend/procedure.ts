import { scripts } from '@/platform/scripts';
import type { Database, Json } from '../database';
import { supabase } from './backend';

type Procedures = Database['public']['Functions'];
/** Every argument may be null, and whatever can be written as JSON may stand where JSON is asked for. */
type Given<Args> = { [Key in keyof Args]: NonNullable<Json> extends Args[Key] ? unknown : Readonly<Args[Key]> | null };

/** A name with its own arguments, so that a misspelt one does not compile. */
export type ProcedureCall = {
  [Name in keyof Procedures]: string extends keyof Procedures[Name]['Args']
    ? [name: Name]
    : Record<never, never> extends Procedures[Name]['Args']
      ? [name: Name, args?: Given<Procedures[Name]['Args']>]
      : [name: Name, args: Given<Procedures[Name]['Args']>];
}[keyof Procedures];

/** Calls a procedure of the backend and gives its answer; its error is thrown as it came. */
export async function callProcedure<T = void>(...[name, args]: ProcedureCall): Promise<T> {
  // A first screen that asks something must not wait for the client to be loaded.
  if (!scripts.isRead()) await new Promise<void>((read) => scripts.whenRead(read));
  const { data } = await supabase.rpc(name as never, args as never).throwOnError();
  return data as T;
}
