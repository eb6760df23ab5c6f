import type { IncomingMessage } from 'node:http';
import type { Socket } from 'node:net';
import type { WebSocket } from 'ws';
import type { Database } from './db/types.ts';
import type { Keys } from './keys.ts';

interface Settings {
  /** The address at which this backend answers, without a slash at the end. */
  url: string;
  /** A folder for this backend's files; it exists. In-memory backends have one that is removed when they close. */
  folder: string;
  signUpClosed?: boolean;
}

export interface Context {
  db: Database;
  keys: Keys;
  settings: Settings;
}

/** What the path's placeholders stood for, decoded. */
export type Params = Record<string, string>;

export interface Route {
  method: 'GET' | 'HEAD' | 'POST' | 'PUT' | 'PATCH' | 'DELETE' | '*';
  /** `/auth/v1/user`, `/rest/v1/:table`; `*name` takes the rest with its slashes: `/storage/v1/object/:bucket/*path`. */
  path: string;
  /** The largest body in bytes, 10 MB unless said. A larger one is answered with 413, or rejects while it is read. */
  limit?: number;
  /** The body is handed on as it arrives instead of being collected first: for files. */
  streamed?: boolean;
  handle(request: Request, context: Context, params: Params): Promise<Response> | Response;
}

interface SocketRoute {
  path: string;
  /** Asked before the connection is opened: an answer that it gives is sent in its place. */
  admit?(request: IncomingMessage, context: Context): Promise<Response | undefined> | Response | undefined;
  /** Called for each opened connection. */
  open(socket: WebSocket, request: IncomingMessage, context: Context): void;
}

/** One service of the backend. Each lives in its folder's `index.ts`: `auth`, `storage`, `realtime`. */
export interface Service {
  routes: Route[];
  sockets?: SocketRoute[];
  /** Takes connections to the same port that speak no HTTP. One service can do so. */
  stream?(socket: Socket): void;
  /** Runs once before the first request; what it gives is run when the backend closes. */
  start?(
    context: Context,
  ): undefined | (() => void | Promise<void>) | Promise<undefined | (() => void | Promise<void>)>;
}

/** A JSON answer. CORS headers are added to every answer by the server. */
export const json = (status: number, body: unknown, headers: Record<string, string> = {}) =>
  new Response(JSON.stringify(body), {
    status,
    headers: { 'content-type': 'application/json; charset=utf-8', ...headers },
  });

/** Deeper than any honest content. Some thousand levels would exhaust the stack of whoever handles the value next. */
const MAX_DEPTH = 200;
const isDeeper = (value: unknown, than: number): boolean =>
  typeof value === 'object' &&
  value !== null &&
  (than === 0 || Object.values(value).some((inner) => isDeeper(inner, than - 1)));

/** Reads JSON that came from outside. Throws a SyntaxError when it is malformed or nested too deep. */
export function parseJson(text: string): unknown {
  const value: unknown = JSON.parse(text);
  if (isDeeper(value, MAX_DEPTH)) throw new SyntaxError('The JSON is nested too deep');
  return value;
}

/** The address a request came from, for counting; never for deciding who somebody is. */
export const addressOf = (request: Request) => request.headers.get('x-forwarded-for') ?? '';
