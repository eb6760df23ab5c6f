import { scripts } from '@/platform/scripts';
import type { Database, Json } from '../database';
import { supabase } from './backend';

type Procedures = Database['public']['Functions'];
/** Any argument may be null, and JSON arguments accept any value that can be written as JSON. */
type Given<Args> = { [Key in keyof Args]: NonNullable<Json> extends Args[Key] ? unknown : Readonly<Args[Key]> | null };

/** A procedure's name with its own arguments, so that a wrong one does not compile. */
export type ProcedureCall = {
  [Name in keyof Procedures]: string extends keyof Procedures[Name]['Args']
    ? [name: Name]
    : Record<never, never> extends Procedures[Name]['Args']
      ? [name: Name, args?: Given<Procedures[Name]['Args']>]
      : [name: Name, args: Given<Procedures[Name]['Args']>];
}[keyof Procedures];

/** Calls a procedure of the backend and returns its result. Throws the backend's error unchanged. */
export async function callProcedure<T = void>(...[name, args]: ProcedureCall): Promise<T> {
  // Using the client before the whole app is loaded would load the rest synchronously and block the first screen.
  if (!scripts.isLoaded()) await new Promise<void>((read) => scripts.whenLoaded(read));
  const { data } = await supabase.rpc(name as never, args as never).throwOnError();
  return data as T;
}
