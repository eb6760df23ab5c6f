/*
 * Lets the handlers of the auth endpoints throw instead of building error responses, and gives
 * them checked access to the body and the token. `route` wraps a handler and turns whatever it
 * throws into an answer: an `AuthError` keeps its status and code, other errors become a 400, 503
 * or 500. Inside a handler, `Body.of` parses the body once and its methods then check each field
 * as it is read. `personOf` and `requireSecretKey` both go through `claimsOf`, which translates
 * token errors into AuthErrors.
 */
import { DISK_FULL, isDiskFull } from '../db/freeSpace.ts';
import type { Claims, Row } from '../db/types.ts';
import { type Context, type Params, parseJson, type Route } from '../http.ts';
import { TokenError } from '../keys.ts';
import { AuthError, errorAnswer } from './errors.ts';

/** A route that turns AuthErrors into error bodies. Unexpected errors are only logged, and clients get no details. */
export function route(
  method: Route['method'],
  path: string,
  handle: (request: Request, context: Context, params: Params) => Promise<Response>,
): Route {
  return {
    method,
    path: `/auth/v1${path}`,
    limit: 100_000,
    async handle(request, context, params) {
      try {
        // The `await` is needed: without it, a rejected promise would leave this function without
        // passing the `catch`.
        return await handle(request, context, params);
      } catch (error) {
        if (error instanceof AuthError) return errorAnswer(error);
        const { message, code = '' } = error as Error & { code?: string };
        // The text contains characters that Postgres cannot store.
        if (code === '22021' || code === '22P05')
          return errorAnswer(new AuthError(400, 'validation_failed', 'Malformed text'));
        // Leaves out the details of database errors, because they may quote what a user typed.
        console.error(`${method} /auth/v1${path} failed: ${message} ${code}`);
        // A full disk is logged like other failures, but the client is told this reason.
        if (isDiskFull(error)) return errorAnswer(new AuthError(503, 'unexpected_failure', DISK_FULL));
        return errorAnswer(new AuthError(500, 'unexpected_failure', 'Unexpected failure, please check server logs'));
      }
    },
  };
}

/** Reads the fields of a JSON body. Throws if a field has the wrong type. */
export class Body {
  /**
   * Private, so that a `Body` can only come from `of`, which has checked that the content is an
   * object.
   */
  private constructor(private content: Row) {}

  /**
   * Call this once per request, because it consumes the body.
   */
  static async of(request: Request) {
    // A failed read and invalid JSON both end as undefined, which the next check refuses.
    const content = await request
      .text()
      .then(parseJson)
      .catch(() => undefined);
    if (typeof content !== 'object' || content === null || Array.isArray(content)) {
      throw new AuthError(400, 'bad_json', 'Could not parse request body as JSON');
    }
    return new Body(content as Row);
  }

  text(name: string): string | undefined {
    // Null counts as absent: `{"email": null}` gives undefined, not an error.
    const value = this.content[name] ?? undefined;
    if (value === undefined || typeof value === 'string') return value;
    throw new AuthError(400, 'validation_failed', `${name} must be a text`);
  }

  object(name: string): Row | undefined {
    const value = this.content[name] ?? undefined;
    if (value === undefined || (typeof value === 'object' && !Array.isArray(value))) return value as Row | undefined;
    throw new AuthError(400, 'validation_failed', `${name} must be an object`);
  }

  /**
   * Unlike the methods above, this does not throw on a wrong type: `"true"` and `1` simply count
   * as no.
   */
  yes = (name: string) => this.content[name] === true;
}

function claimsOf(request: Request, { keys }: Context): Claims {
  try {
    return keys.claimsOf(request);
  } catch (error) {
    // Anything but a token problem is passed on, and `route` answers it with a 500.
    if (!(error instanceof TokenError)) throw error;
    if (error.reason === 'missing')
      throw new AuthError(401, 'no_authorization', 'This endpoint requires a valid Bearer token');
    throw new AuthError(403, 'bad_jwt', `invalid JWT: ${error.message}`);
  }
}

/** The signed-in user who sent a request. */
export function personOf(request: Request, context: Context) {
  // Reads the claims only. Whether the session still exists has to be checked in the database.
  const { sub, session_id } = claimsOf(request, context);
  if (!sub || !session_id) throw new AuthError(403, 'bad_jwt', 'invalid claim: missing sub claim');
  return { id: sub, session: session_id };
}

/**
 * A missing token gives 401, an invalid one 403 `bad_jwt`, and a valid one with another role 403
 * `not_admin`.
 */
export function requireSecretKey(request: Request, context: Context) {
  if (claimsOf(request, context).role !== 'service_role') throw new AuthError(403, 'not_admin', 'User not allowed');
}
