// Tables and procedures of the schema `public`: the server side of the client library's `from` and `rpc`.
import type { Context, Route, Service } from '../http.ts';
import { readPreferences } from './answer.ts';
import { errorAnswer, RestError } from './errors.ts';
import { checkNesting } from './parse.ts';
import { callProcedure } from './rpc.ts';
import { readSchema, type Schema } from './schema.ts';
import { type Call, deleteRows, insertRows, readRows, updateRows } from './tables.ts';

/** The largest rows are far smaller. Reading the JSON of a few larger ones at a time would slow down everybody. */
const MAX_BODY = 2 << 20;

/**
 * Filled once by `start`, which must finish before a request is handled. A table created later
 * gets a 404 until `start` runs again.
 */
const schemas = new WeakMap<Context, Schema>();

function route(method: Route['method'], path: string, act: (call: Call, name: string) => Promise<Response>): Route {
  return {
    method,
    path: `/rest/v1${path}`,
    limit: MAX_BODY,
    async handle(request, context, { name }) {
      // Stays true if the token cannot be read, so such a failure is answered as for a visitor.
      // For visitors, `errorAnswer` turns the database's 42501 into 401 instead of 403.
      let isVisitor = true;
      try {
        const claims = context.keys.claimsOf(request);
        isVisitor = claims.role === 'anon';
        const params = new URL(request.url).searchParams;
        // Comes before `act`, because the parsers call themselves for each nested bracket and rely
        // on this limit.
        for (const text of params.values()) checkNesting(text);
        // The `await` matters: without it, a rejected promise would leave the `try` block and
        // never reach `errorAnswer`.
        return await act(
          { request, context, claims, params, schema: schemas.get(context)!, preferences: readPreferences(request) },
          name!,
        );
      } catch (error) {
        return errorAnswer(error, isVisitor);
      }
    },
  };
}

/**
 * Looks the table up before acting, so the handlers get a definition and not just a name. The
 * error is thrown inside the `try` of `route` and becomes a normal answer.
 */
const onTable = (
  method: Route['method'],
  act: (call: Call, table: NonNullable<ReturnType<Schema['tables']['get']>>) => Promise<Response>,
) =>
  route(method, '/:name', (call, name) => {
    const table = call.schema.tables.get(name);
    if (table) return act(call, table);
    throw new RestError(404, 'PGRST205', `Could not find the table 'public.${name}' in the schema cache`);
  });

export const rest: Service = {
  routes: [
    route('GET', '/rpc/:name', callProcedure),
    route('POST', '/rpc/:name', callProcedure),
    onTable('GET', readRows),
    onTable('POST', insertRows),
    onTable('PATCH', updateRows),
    onTable('DELETE', deleteRows),
  ],
  async start(context) {
    schemas.set(context, await readSchema(context.db));
    return undefined;
  },
};
