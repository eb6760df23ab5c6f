/**
 * Gives access to the media rooms of calls: to a new call ("start"), an existing one (a callId alone) or a call link
 * ("link"). "interpret" returns a secret for the interpreter, and "ping" only warms up the function.
 */
import { AccessToken, ParticipantInfo_State } from 'livekit-server-sdk';
import { field, handler, Refusal, UUID } from '../_shared/answers.ts';
import { caller } from '../_shared/clients.ts';
import { requiredEnv } from '../_shared/env.ts';
import { askCall, ifThere, mediaRooms } from '../_shared/rooms.ts';
import { interpreterSecret } from './interpreter.ts';

interface Allowed {
  name: string | null;
  limits: { secondsLeft: number | null };
  callId?: string;
  env?: object | null;
  title?: string;
  video?: boolean;
}

/** The group is already in a call, which the person can join. */
interface Running {
  running: string;
  video: boolean;
}

type Rooms = ReturnType<typeof mediaRooms>;

/** Tokens outlast their call, because a client that lost its connection reconnects with the same one. */
const SPARE_SECS = 3600;
const UNLIMITED_SECS = 7 * 86_400;

/** The embedded backend's rooms have the backend's own address, which phones may know under another host name. */
function addressFor(url: string, req: Request): string {
  const own = new URL(requiredEnv('SUPABASE_URL')).host;
  const asked = req.headers.get('host');
  return asked && new URL(url).host === own ? url.replace(own, asked) : url;
}

async function accessTo({ url, key, secret }: Rooms, req: Request, room: string, identity: string, allowed: Allowed) {
  const { name, limits, callId, env, title, video } = allowed;
  const ttl = (limits.secondsLeft ?? UNLIMITED_SECS) + SPARE_SECS;
  const token = new AccessToken(key, secret, { identity, name: name ?? undefined, ttl });
  token.addGrant({ room, roomJoin: true, canPublish: true, canSubscribe: true, canPublishData: true });
  return {
    callId,
    url: addressFor(url, req),
    token: await token.toJwt(),
    e2eeEnv: env ?? undefined,
    limits,
    title,
    video,
  };
}

function envelopeOf(value: unknown): object | null {
  if (value === undefined || value === null) return null;
  const keys = typeof value === 'object' ? (value as { k?: unknown }).k : null;
  if (!keys || typeof keys !== 'object' || Array.isArray(keys)) throw new Refusal(400, 'bad_env');
  return value as object;
}

async function peopleIn({ service }: Rooms, room: string): Promise<string[]> {
  const people = (await ifThere(service.listParticipants(room))) ?? [];
  return people.filter(({ state }) => state !== ParticipantInfo_State.DISCONNECTED).map(({ identity }) => identity);
}

export default handler(async (body, req) => {
  const action = body.action === undefined ? 'join' : field(body, 'action', /^(start|link|interpret|ping)$/);
  if (action === 'ping') return {};
  const person = (await caller(req)).user.id;

  if (action === 'interpret') {
    const lang = field(body, 'lang', /^(es|pt|fr|ja|ru|zh|de|ko|hi|id|vi|it|en)$/);
    return { ...(await interpreterSecret(person, field(body, 'callId', UUID), lang)) };
  }
  const rooms = mediaRooms();
  if (action === 'link') {
    const code = field(body, 'code', /^[A-Za-z0-9]{12}$/);
    const present = await peopleIn(rooms, `link-${code}`);
    const allowed = await askCall<Allowed>('call_link_join', { person, code, present });
    return accessTo(rooms, req, `link-${code}`, person, allowed);
  }
  if (action === 'start') {
    const conv = field(body, 'conv', UUID);
    const env = envelopeOf(body.env);
    const asked = { person, conv, video: body.video === true, env };
    const allowed = await askCall<Allowed | Running>('call_start', asked);
    if ('running' in allowed) return { ...allowed };
    return accessTo(rooms, req, `call-${allowed.callId}`, person, allowed);
  }
  const { callId, ...allowed } = await askCall<Allowed>('call_join', { person, cid: field(body, 'callId', UUID) });
  return accessTo(rooms, req, `call-${callId}`, person, allowed);
});
