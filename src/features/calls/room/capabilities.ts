/** Phones tell each other which codecs they can take. Nobody offers H.264 here, but a camera waits for what its peer says. */
import { type RemoteParticipant, type Room, RoomEvent } from 'livekit-client';
import { onJson, sendJson } from './dataMessages';

const TOPIC = 'ruzu-caps';
const OWN = { h264: false };
/** Somebody may have joined a moment before their messages could reach them. */
const AGAIN_MS = [2000, 6000];

/** Call it when the room is connected. `onHeard`: the first message of each person. */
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
  const timers = AGAIN_MS.map((ms) => setTimeout(tellAll, ms));
  room.on(RoomEvent.ParticipantConnected, tellAll);
  return () => {
    stop();
    timers.forEach(clearTimeout);
    room.off(RoomEvent.ParticipantConnected, tellAll);
  };
}
