import { supabase } from './backend';

/** Calls a procedure of the backend and gives its answer; its error is thrown as it came. */
export async function callProcedure<T = void>(name: string, args: Record<string, unknown> = {}): Promise<T> {
  const { data } = await supabase.rpc(name, args).throwOnError();
  return data as T;
}
