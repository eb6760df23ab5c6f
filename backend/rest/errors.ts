import { DISK_FULL, isDiskFull } from '../db/freeSpace.ts';
import type { DatabaseError } from '../db/types.ts';
import { json } from '../http.ts';
import { TokenError } from '../keys.ts';

/** A refused request. The client library passes its body to the app as `error`. */
export class RestError extends Error {
  constructor(
    readonly status: number,
    readonly code: string,
    message: string,
    readonly details: unknown = null,
    readonly hint: string | null = null,
  ) {
    super(message);
  }
}

/** HTTP statuses of database errors, by their code or its class (the first two characters). All others are 400. */
const statuses: Record<string, number> = {
  '08': 503,
  '09': 500,
  '0L': 403,
  '0P': 403,
  23503: 409,
  23505: 409,
  25: 500,
  25006: 405,
  28: 403,
  '2D': 500,
  38: 500,
  39: 500,
  '3B': 500,
  40: 500,
  42501: 403,
  42883: 404,
  '42P01': 404,
  '42P17': 500,
  53: 503,
  53400: 500,
  54: 500,
  55: 500,
  57: 500,
  '57P01': 503,
  58: 500,
  F0: 500,
  HV: 500,
  P0: 500,
  P0001: 400,
  XX: 500,
};

/** Raised by `backend.wrong_rows` to roll back a request that affected a different number of rows than it allows. */
const WRONG_ROWS = 'RZ116';
const TOO_MANY_ROWS = 'RZ124';

function ofDatabase(error: DatabaseError, isVisitor: boolean) {
  const { code, message, detail = null, hint = null } = error;
  if (code === WRONG_ROWS) {
    const details = `The result contains ${message} rows`;
    return new RestError(406, 'PGRST116', 'Cannot coerce the result to a single JSON object', details);
  }
  if (code === TOO_MANY_ROWS) {
    const text = 'Query result exceeds max-affected preference constraint';
    return new RestError(400, 'PGRST124', text, `The query affects ${message} rows`);
  }
  if (isDiskFull(error)) return new RestError(503, code, DISK_FULL);
  const chosen = /^PT([1-5]\d\d)$/.exec(code)?.[1];
  const status = chosen ? Number(chosen) : (statuses[code] ?? statuses[code.slice(0, 2)] ?? 400);
  return new RestError(code === '42501' && isVisitor ? 401 : status, code, message, detail, hint);
}

export function errorAnswer(error: unknown, isVisitor: boolean): Response {
  if (error instanceof TokenError) {
    const code = { expired: 'PGRST303', invalid: 'PGRST301', missing: 'PGRST302' }[error.reason];
    return errorAnswer(new RestError(401, code, error.message), isVisitor);
  }
  if (error instanceof RestError) {
    const { status, code, message, details, hint } = error;
    return json(status, { code, details, hint, message });
  }
  const { code } = error as DatabaseError;
  if (typeof code === 'string' && /^[0-9A-Z]{5}$/.test(code))
    return errorAnswer(ofDatabase(error as DatabaseError, isVisitor), isVisitor);
  throw error;
}
