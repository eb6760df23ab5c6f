import { type LocalTrackPublication, type Room, RoomEvent, type Track } from 'livekit-client';

/**
 * Keeps the user's own microphone or camera muted unless `isWanted`. Alone, the client would turn it on when the media server
 * asks for that, and also if the user mutes it while it is still being published and that takes long.
 */
export function keepMuted(room: Room, source: Track.Source, isWanted: () => boolean): () => void {
  const { localParticipant } = room;
  const published = (publication: LocalTrackPublication) => {
    if (publication.source !== source) return;
    // If it is turned on while the client publishes it again after a lost connection, there are two. Muting reaches only one.
    for (const other of [...localParticipant.trackPublications.values()]) {
      if (other === publication || other.source !== source || !other.track) continue;
      localParticipant.unpublishTrack(other.track, true).catch(() => {});
    }
    const unmute = publication.unmute.bind(publication);
    publication.unmute = async () => (isWanted() ? unmute() : publication.track);
    if (!isWanted()) publication.mute().catch(() => {});
  };
  room.on(RoomEvent.LocalTrackPublished, published);
  return () => void room.off(RoomEvent.LocalTrackPublished, published);
}
