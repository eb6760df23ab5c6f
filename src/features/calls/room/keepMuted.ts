import { type LocalTrackPublication, type Room, RoomEvent, type Track } from 'livekit-client';

/**
 * Keeps the user's own microphone or camera muted unless `isWanted`. Alone, the client would turn it on when the media server
 * asks for that, and also if the user mutes it while it is still being published and that takes long.
 */
export function keepMuted(room: Room, source: Track.Source, isWanted: () => boolean): () => void {
  const published = (publication: LocalTrackPublication) => {
    if (publication.source !== source) return;
    const unmute = publication.unmute.bind(publication);
    publication.unmute = async () => (isWanted() ? unmute() : publication.track);
    if (!isWanted()) publication.mute().catch(() => {});
  };
  room.on(RoomEvent.LocalTrackPublished, published);
  return () => void room.off(RoomEvent.LocalTrackPublished, published);
}
