import { readToken, signToken } from '../tokens.ts';

/** The API key and secret with which room tokens are signed. */
export interface RoomKeys {
  key: string;
  secret: string;
}

/** The permissions in a room token, under the names that the LiveKit library uses. */
export interface Grants {
  room?: string;
  roomJoin?: boolean;
  roomCreate?: boolean;
  roomList?: boolean;
  roomAdmin?: boolean;
  canPublish?: boolean;
  /** "camera", "microphone", "screen_share" or "screen_share_audio". If missing, all of them. */
  canPublishSources?: string[];
  canPublishData?: boolean;
  canSubscribe?: boolean;
  canUpdateOwnMetadata?: boolean;
  hidden?: boolean;
}

export interface RoomToken {
  /** The identity of the person for whom it was created. */
  sub?: string;
  name?: string;
  metadata?: string;
  attributes?: Record<string, string>;
  /** When it was created and when it expires, in seconds. */
  nbf: number;
  exp: number;
  video: Grants;
}

/** Why somebody may not join, or why a function may not do something. */
export class Refusal extends Error {
  constructor(
    readonly status: 401 | 403,
    message: string,
  ) {
    super(message);
  }
}

/** How much the clocks of this machine and the functions' machine may differ, in seconds. */
const TOLERANCE = 10;

export const signRoomToken = (roomToken: RoomToken, { key, secret }: RoomKeys): string =>
  signToken({ ...roomToken, iss: key }, secret);

export function readRoomToken(text: string, keys: RoomKeys): RoomToken {
  const roomToken = readToken(text, keys.secret);
  if (!roomToken) throw new Refusal(401, 'invalid token');
  const now = Date.now() / 1000;
  if (roomToken.iss !== keys.key) throw new Refusal(401, 'invalid API key');
  if (!(Number(roomToken.exp) > now - TOLERANCE)) throw new Refusal(401, 'token is expired');
  if (Number(roomToken.nbf) > now + TOLERANCE) throw new Refusal(401, 'token is not valid yet');
  return {
    ...roomToken,
    nbf: Number(roomToken.nbf ?? 0),
    exp: Number(roomToken.exp),
    video: roomToken.video ?? {},
  } as RoomToken;
}
