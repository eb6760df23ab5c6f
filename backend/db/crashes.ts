// Keeps the embedded Postgres running after errors. It uses two stacks: its own, inside its memory, and JavaScript's,
// whose overflow it cannot foresee.
import type { PGlite } from '@electric-sql/pglite';

/** The parts of the compiled Postgres that PGlite's types leave out. Numbers are addresses in its memory. */
interface Postgres {
  ___stack_pointer: WebAssembly.Global;
  wasmMemory: WebAssembly.Memory;
  /** Postgres's own globals: where it continues after an error, and the callbacks that add context to the error. */
  _PG_exception_stack: number;
  _error_context_stack: number;
  /** Reads and handles one message. Throws where Postgres would jump back to its main loop after an error. */
  _PostgresMainLoopOnce(): void;
  _malloc(size: number): number;
  _errstart(level: number, domain: number): void;
  _errcode(state: number): void;
  _errmsg_internal(text: number, values: number): void;
  _errfinish(file: number, line: number, place: number): void;
}

/** The status of the exception that stands for such a jump. */
const JUMP = 100;
const ERROR = 21;
/** Postgres packs the code 54001 (statement too complex) into six bits per digit. */
const TOO_COMPLEX = [5, 4, 0, 0, 1].reduce((code, digit, place) => code + digit * 64 ** place, 0);

/**
 * Each error leaves a kilobyte on Postgres's own stack, which would end the database after ten thousand errors. So the
 * stack pointer is restored.
 *
 * Text nested thousands of levels deep overflows JavaScript's stack. PGlite ignores that: the query would end without
 * an error and be half committed. Here Postgres raises an error of its own, so that it rolls back and informs the
 * client. `crashed` is set then, because the interrupted functions could not clean up.
 */
export function surviveErrors(pglite: PGlite): { crashed: boolean } {
  const postgres = pglite.Module as unknown as Postgres;
  const stack = postgres.___stack_pointer;
  const act = postgres._PostgresMainLoopOnce;
  const places = [postgres._PG_exception_stack / 4, postgres._error_context_stack / 4] as const;
  // The buffer is replaced whenever the memory grows.
  const memory = () => new Uint32Array(postgres.wasmMemory.buffer);
  const text = Buffer.from('stack depth limit exceeded\0');
  const message = postgres._malloc(text.length);
  new Uint8Array(postgres.wasmMemory.buffer).set(text, message);

  const state = { crashed: false };
  postgres._PostgresMainLoopOnce = () => {
    const top: number = stack.value;
    const before = memory();
    const handlers = places.map((place) => before[place]!);
    try {
      act();
    } catch (error) {
      stack.value = top;
      if ((error as { status?: number } | undefined)?.status === JUMP) throw error;
      state.crashed = true;
      const now = memory();
      for (const [i, place] of places.entries()) now[place] = handlers[i]!;
      postgres._errstart(ERROR, 0);
      postgres._errcode(TOO_COMPLEX);
      postgres._errmsg_internal(message, 0);
      try {
        postgres._errfinish(0, 0, 0);
      } finally {
        stack.value = top;
      }
    }
  };
  return state;
}
