import { scripts } from '@/platform/scripts';
import type { Database, Json } from '../database';
import { allRows } from './allRows';
import { supabase } from './backend';

type Procedures = Database['public']['Functions'];
/** Any argument may be null, and JSON arguments accept any value that can be written as JSON. */
type Given<Args> = { [Key in keyof Args]: NonNullable<Json> extends Args[Key] ? unknown : Readonly<Args[Key]> | null };

type Name = keyof Procedures;
type ArgsOf<N extends Name> = string extends keyof Procedures[N]['Args']
  ? []
  : Record<never, never> extends Procedures[N]['Args']
    ? [args?: Given<Procedures[N]['Args']>]
    : [args: Given<Procedures[N]['Args']>];
type CallTo<N extends Name> = [name: N, ...args: ArgsOf<N>];

type Result<N extends Name> = Procedures[N]['Returns'];
type PlainName = { [N in Name]: Result<N> extends string | number | boolean | undefined ? N : never }[Name];

type Value<Known> = NonNullable<Json> extends Known ? unknown : Known | null | undefined;
/** What a row may be taken for. Columns that the backend doesn't send must be optional: the app adds them later. */
type Row<Known, T> = {
  [Column in keyof T]: Column extends keyof Known
    ? Value<Known[Column]>
    : undefined extends T[Column]
      ? unknown
      : never;
};
/** The generated types don't tell which values can be null, and which words a text can be. */
type Fits<T, Known> = [Known] extends [readonly (infer One)[]]
  ? NonNullable<T> extends readonly (infer Wanted)[]
    ? Wanted extends Row<One, Wanted>
      ? true
      : false
    : false
  : T extends Value<Known>
    ? true
    : false;

/** A procedure whose result can be a `T`, with its own arguments, so that a wrong one does not compile. */
export type ProcedureCall<T> = {
  [N in Name]: [unknown] extends [T] ? CallTo<N> : Fits<T, Result<N>> extends true ? CallTo<N> : never;
}[Name];

/** Calls a procedure of the backend and returns its result. Throws the backend's error unchanged. */
export function callProcedure<N extends PlainName>(name: N, ...args: ArgsOf<N>): Promise<Result<N>>;
/** For results that need a type of the app: JSON, rows, and texts that are one of a few words. */
export function callProcedure<T>(...call: ProcedureCall<T>): Promise<T>;
export async function callProcedure(name: Name, args?: unknown): Promise<unknown> {
  await whenLoaded();
  const { data } = await supabase.rpc(name as never, args as never).throwOnError();
  return data;
}

/** Calls a procedure that returns a list, and reads on until its end. */
export async function callForAll<Row>(...[name, args]: ProcedureCall<Row[]>): Promise<Row[]> {
  await whenLoaded();
  return allRows((from, to) =>
    supabase
      .rpc(name as never, args as never)
      .range(from, to)
      .overrideTypes<Row[], { merge: false }>()
      .throwOnError(),
  );
}

/** Using the client before the whole app is loaded would load the rest synchronously and block the first screen. */
async function whenLoaded() {
  if (!scripts.isLoaded()) await new Promise<void>((read) => scripts.whenLoaded(read));
}
