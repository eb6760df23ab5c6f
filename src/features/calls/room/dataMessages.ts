/** Data messages between the participants of a room, with one topic for each kind. */
import { type RemoteParticipant, type Room, RoomEvent } from 'livekit-client';
import { fromUtf8, utf8 } from '@/foundation/text/bytes';

export interface Message {
  data: Uint8Array;
  from: RemoteParticipant;
}

/**
 * Sends data to the other participants. Failures are ignored, because important state is sent again whenever someone
 * joins.
 */
export function sendData(
  room: Room,
  topic: string,
  data: Uint8Array,
  options?: { reliable?: boolean; to?: string },
): void {
  const { reliable = true, to } = options ?? {};
  room.localParticipant
    .publishData(data as Uint8Array<ArrayBuffer>, { topic, reliable, destinationIdentities: to ? [to] : undefined })
    .catch(() => {});
}

export const sendJson = (room: Room, topic: string, message: object, to?: string): void =>
  sendData(room, topic, utf8(JSON.stringify(message)), { to });

/** Listens to messages of the other participants. Returns the function that stops it. */
export function onData(room: Room, topic: string, listener: (message: Message) => void): () => void {
  const received = (data: Uint8Array, from?: RemoteParticipant, _kind?: unknown, about?: string) => {
    if (from && about === topic) listener({ data, from });
  };
  room.on(RoomEvent.DataReceived, received);
  return () => void room.off(RoomEvent.DataReceived, received);
}

export const onJson = (
  room: Room,
  topic: string,
  listener: (message: Record<string, unknown>, from: RemoteParticipant) => void,
): (() => void) =>
  onData(room, topic, ({ data, from }) => {
    const message = parsed(data);
    if (message) listener(message, from);
  });

function parsed(data: Uint8Array): Record<string, unknown> | null {
  try {
    const message: unknown = JSON.parse(fromUtf8(data));
    return typeof message === 'object' ? (message as Record<string, unknown> | null) : null;
  } catch {
    return null;
  }
}

/**
 * Listens to messages that the server itself sends. Call this once the room is connected. The client's message event also
 * omits the sender if that participant has just left, who could then pose as the server. Only the raw packet tells the
 * two apart.
 */
export function onServerJson(
  room: Room,
  topic: string,
  listener: (message: Record<string, unknown>) => void,
): () => void {
  const received: Parameters<typeof room.engine.on<'dataPacketReceived'>>[1] = ({ participantIdentity, value }) => {
    if (participantIdentity || value.case !== 'user' || value.value.topic !== topic) return;
    const message = parsed(value.value.payload);
    if (message) listener(message);
  };
  const { engine } = room;
  engine.on('dataPacketReceived', received);
  return () => void engine.off('dataPacketReceived', received);
}
