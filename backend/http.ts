import type { IncomingMessage } from 'node:http';
import type { Socket } from 'node:net';
import type { WebSocket } from 'ws';
import type { Database } from './db/types.ts';
import type { Keys } from './keys.ts';

interface Settings {
  /** The URL of this backend, without a trailing slash. */
  url: string;
  /** An existing folder for this backend's files. An in-memory backend deletes it when it closes. */
  folder: string;
  signUpClosed?: boolean;
}

export interface Context {
  db: Database;
  keys: Keys;
  settings: Settings;
}

/** The decoded values of the placeholders in the path. */
export type Params = Record<string, string>;

export interface Route {
  method: 'GET' | 'HEAD' | 'POST' | 'PUT' | 'PATCH' | 'DELETE' | '*';
  /** `/auth/v1/user` or `/rest/v1/:table`. `*name` also matches slashes: `/storage/v1/object/:bucket/*path`. */
  path: string;
  /** Maximum body size in bytes, 10 MB by default. A larger request gets status 413, or fails while it is read. */
  limit?: number;
  /** Passes the body on as a stream instead of buffering it. Meant for files. */
  streamed?: boolean;
  handle(request: Request, context: Context, params: Params): Promise<Response> | Response;
}

interface SocketRoute {
  path: string;
  /** Runs before the connection opens. If it returns a response, that is sent and the connection is refused. */
  admit?(request: IncomingMessage, context: Context): Promise<Response | undefined> | Response | undefined;
  /** Called for each opened connection. */
  open(socket: WebSocket, request: IncomingMessage, context: Context): void;
}

/** One service of the backend, from the `index.ts` of its folder: `auth`, `storage`, `realtime`. */
export interface Service {
  routes: Route[];
  sockets?: SocketRoute[];
  /** Handles connections to the same port that do not speak HTTP. Only one service can do so. */
  stream?(socket: Socket): void;
  /** Runs once before the first request. The returned function runs when the backend closes. */
  start?(
    context: Context,
  ): undefined | (() => void | Promise<void>) | Promise<undefined | (() => void | Promise<void>)>;
}

/** A JSON response. The server adds CORS headers to every response. */
export const json = (status: number, body: unknown, headers: Record<string, string> = {}) =>
  new Response(JSON.stringify(body), {
    status,
    headers: { 'content-type': 'application/json; charset=utf-8', ...headers },
  });

/** Deeper than any real content. Thousands of levels would exhaust the stack of the code that handles the value. */
const MAX_DEPTH = 200;
const isDeeper = (value: unknown, than: number): boolean =>
  typeof value === 'object' &&
  value !== null &&
  (than === 0 || Object.values(value).some((inner) => isDeeper(inner, than - 1)));

/** Parses untrusted JSON. Throws a SyntaxError if it is malformed or nested too deep. */
export function parseJson(text: string): unknown {
  const value: unknown = JSON.parse(text);
  if (isDeeper(value, MAX_DEPTH)) throw new SyntaxError('The JSON is nested too deep');
  return value;
}

/** The IP address of a request. Use it for rate limits only, never to identify a user. */
export const addressOf = (request: Request) => request.headers.get('x-forwarded-for') ?? '';
