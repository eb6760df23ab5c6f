/**
 * Participants tell each other which codecs they can decode. This app never uses H.264, but a camera briefly waits for
 * its peer's message before it publishes.
 */
import { type RemoteParticipant, type Room, RoomEvent } from 'livekit-client';
import { onJson, sendJson } from './dataMessages';

const TOPIC = 'ruzu-caps';
const OWN = { h264: false };
/** Participants who have just joined may miss the first message, so it is repeated after these delays. */
const RESEND_AFTER_MS = [2000, 6000];

/** Call this once the room is connected. `onHeard` runs for the first message of each participant. */
export function exchangeCapabilities(room: Room, onHeard: (identity: string) => void): () => void {
  const heard = new Set<string>();
  const tellAll = () => sendJson(room, TOPIC, OWN);
  const stop = onJson(room, TOPIC, (_message, { identity }: RemoteParticipant) => {
    if (heard.has(identity)) return;
    heard.add(identity);
    sendJson(room, TOPIC, OWN, identity);
    onHeard(identity);
  });
  tellAll();
  const timers = RESEND_AFTER_MS.map((ms) => setTimeout(tellAll, ms));
  room.on(RoomEvent.ParticipantConnected, tellAll);
  return () => {
    stop();
    timers.forEach(clearTimeout);
    room.off(RoomEvent.ParticipantConnected, tellAll);
  };
}
