// Calls without an external service: rooms that the unmodified client library can join, and an API for functions.
import { createHmac } from 'node:crypto';
import { join } from 'node:path';
import { gunzipSync } from 'node:zlib';
import type { JsonValue } from '@bufbuild/protobuf';
import type { JoinRequest } from '@livekit/protocol';
import { type Context, json, parseJson, type Service } from '../http.ts';
import type { Keys } from '../keys.ts';
import { loadLibraries, proto, rtc } from './libraries.ts';
import { Ports } from './ports.ts';
import { Removals } from './removals.ts';
import { Rooms } from './rooms.ts';
import { Refusal, type RoomKeys, type RoomToken, readRoomToken } from './roomToken.ts';
import { Failure, serve } from './service.ts';

const MAX_JOIN_REQUEST = 1 << 20;

/** The address that the functions were given, as long as a backend of this process serves it. */
let ownAddress: string | undefined;

/** The API key of the rooms, which is derived from the installation's secret. */
function keysFrom({ secret }: Keys): RoomKeys {
  const made = createHmac('sha256', secret).update('rooms').digest('base64url');
  return { key: `rooms-${made.slice(0, 8)}`, secret: made.slice(8) };
}

/** A request to join. Browsers can only put the token into the URL, and native clients send it in the header. */
interface Asked {
  url?: string;
  authorization?: string | null;
}

const bearerOf = (authorization?: string | null) => authorization?.replace(/^Bearer\s+/i, '') ?? '';

function readJoinRequest(text: string): JoinRequest {
  const { joinRequest, compression } = proto.WrappedJoinRequest.fromBinary(Buffer.from(text, 'base64url'));
  const isPacked = compression === proto.WrappedJoinRequest_Compression.GZIP;
  const content = isPacked ? gunzipSync(joinRequest, { maxOutputLength: MAX_JOIN_REQUEST }) : joinRequest;
  return proto.JoinRequest.fromBinary(content);
}

/** Firefox sends no media to loopback addresses, so a backend for this machine alone needs the others as well. */
const mediaHost = (host: string) => (/^(127\..*|::1|localhost)$/.test(host) ? '0.0.0.0' : host);

/**
 * Serves the calls of a deployment whose settings name no LiveKit service. The media port opens where browsers can
 * reach `host`, the backend's own address, or on the address in the setting CALLS_HOST.
 */
export function roomsAt(host: string): Service {
  let keys: RoomKeys | undefined;
  let opened: Promise<Rooms> | undefined;

  /** Returns the rooms. Their libraries are loaded, and their port is opened, with the first call. */
  function open({ settings }: Context): Promise<Rooms> {
    opened ??= (async () => {
      await loadLibraries();
      await rtc.RTCDtlsTransport.SetupCertificate();
      const ports = await Ports.open(process.env.CALLS_HOST || mediaHost(host), Number(new URL(settings.url).port));
      return new Rooms(ports, keys!, new Removals(join(settings.folder, 'removals.json')));
    })();
    opened.catch(() => {
      opened = undefined;
    });
    return opened;
  }

  async function admit(
    { url, authorization }: Asked,
    context: Context,
  ): Promise<{ roomToken: RoomToken; rooms: Rooms }> {
    const token = new URL(url ?? '', 'http://localhost').searchParams.get('access_token');
    const roomToken = readRoomToken(token ?? bearerOf(authorization), keys!);
    const rooms = await open(context);
    rooms.admit(roomToken);
    return { roomToken, rooms };
  }

  /** The response for somebody who may not join, or undefined. The client shows its text and does not retry. */
  async function refusal(asked: Asked, context: Context): Promise<Response | undefined> {
    if (!keys) return new Response('requested room does not exist', { status: 404 });
    try {
      await admit(asked, context);
      return undefined;
    } catch (error) {
      if (!(error instanceof Refusal)) throw error;
      return new Response(error.message, { status: error.status });
    }
  }

  return {
    routes: [
      {
        method: 'GET',
        path: '/rtc/v1/validate',
        handle: async ({ url, headers }, context) =>
          (await refusal({ url, authorization: headers.get('authorization') }, context)) ?? new Response('success'),
      },
      {
        method: 'POST',
        path: '/twirp/livekit.RoomService/:method',
        async handle(request, context, { method = '' }) {
          // The library only reads the reason if the content type is exactly this one.
          const failed = (status: number, code: string, msg: string) =>
            json(status, { code, msg }, { 'content-type': 'application/json' });
          if (!keys) return failed(404, 'bad_route', 'the rooms are elsewhere');
          try {
            const { video } = readRoomToken(bearerOf(request.headers.get('authorization')), keys);
            const body = parseJson(await request.text()) as JsonValue;
            return json(200, serve(await open(context), video, method, body).toJson());
          } catch (error) {
            if (error instanceof Refusal) return failed(error.status, 'unauthenticated', error.message);
            if (error instanceof Failure) return failed(error.status, error.code, error.message);
            if (error instanceof SyntaxError) return failed(400, 'malformed', 'the body must be JSON');
            throw error;
          }
        },
      },
    ],
    sockets: [
      {
        path: '/rtc/v1',
        admit: ({ url, headers: { authorization } }, context) => refusal({ url, authorization }, context),
        async open(socket, request, context) {
          try {
            const { url, headers } = request;
            const { roomToken, rooms } = await admit({ url, authorization: headers.authorization }, context);
            const query = new URL(url ?? '', 'http://localhost').searchParams;
            const asked = readJoinRequest(query.get('join_request') ?? '');
            if (socket.readyState === socket.OPEN) rooms.enter(socket, roomToken, asked, headers.host);
          } catch (error) {
            console.error(`Somebody could not join a call: ${(error as Error).message}`);
            socket.close(1011);
          }
        },
      },
    ],
    stream(socket) {
      // Only participants of a call have a reason to send this.
      if (opened) opened.then((rooms) => rooms.ports.accept(socket)).catch(() => socket.destroy());
      else socket.destroy();
    },
    start({ keys: own, settings }) {
      if (process.env.LIVEKIT_URL && process.env.LIVEKIT_URL !== ownAddress) return undefined;
      keys = keysFrom(own);
      ownAddress = settings.url.replace(/^http/, 'ws');
      const forFunctions = { LIVEKIT_URL: ownAddress, LIVEKIT_API_KEY: keys.key, LIVEKIT_API_SECRET: keys.secret };
      Object.assign(process.env, forFunctions);
      return async () => {
        // Another backend in this process may have been started since.
        if (process.env.LIVEKIT_URL === forFunctions.LIVEKIT_URL) {
          for (const name of Object.keys(forFunctions)) delete process.env[name];
        }
        (await opened?.catch(() => undefined))?.close();
      };
    },
  };
}
