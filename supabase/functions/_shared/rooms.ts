/**
 * The media rooms of calls: a LiveKit service, or the embedded backend's own room server. Settings: LIVEKIT_URL,
 * LIVEKIT_API_KEY, LIVEKIT_API_SECRET.
 */
import { RoomServiceClient, ServerError } from 'livekit-server-sdk';
import { Refusal } from './answers.ts';
import { ask } from './clients.ts';
import { env } from './env.ts';

export function mediaRooms() {
  const [url, key, secret] = [env('LIVEKIT_URL'), env('LIVEKIT_API_KEY'), env('LIVEKIT_API_SECRET')];
  if (!url || !key || !secret) throw new Refusal(503, 'off');
  return { url, key, secret, service: new RoomServiceClient(url, key, secret) };
}

/**
 * Returns undefined if the room or person is not there: a room exists only while somebody is in it, and people can
 * leave at any moment.
 */
export async function ifThere<T>(request: Promise<T>): Promise<T | undefined> {
  try {
    return await request;
  } catch (error) {
    if (error instanceof ServerError && error.code === 'not_found') return undefined;
    throw error;
  }
}

const STATUS: Record<string, number> = { unknown: 404, busy: 409, ended: 410, locked: 423, many: 429 };

/** Calls a procedure that returns {refused: reason} if the rules of calls do not allow it. */
export async function askCall<T extends object>(name: string, args: Record<string, unknown>): Promise<T> {
  const answer = await ask<T & { refused?: string | null }>(name, args);
  if (answer.refused) throw new Refusal(STATUS[answer.refused] ?? 403, answer.refused);
  return answer;
}
