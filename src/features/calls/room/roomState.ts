/** The state of a media room, in the form that the call's views need. */
import {
  ConnectionQuality,
  ConnectionState,
  type Participant,
  type RemoteParticipant,
  type RemoteTrackPublication,
  type Room,
  RoomEvent,
  Track,
} from 'livekit-client';
import { useEffect, useReducer } from 'react';
import { isPlayable } from './joinRoom';

const CHANGES = [
  RoomEvent.ParticipantConnected,
  RoomEvent.ParticipantDisconnected,
  RoomEvent.TrackPublished,
  RoomEvent.TrackUnpublished,
  RoomEvent.TrackSubscribed,
  RoomEvent.TrackUnsubscribed,
  RoomEvent.TrackMuted,
  RoomEvent.TrackUnmuted,
  RoomEvent.LocalTrackPublished,
  RoomEvent.LocalTrackUnpublished,
  RoomEvent.ConnectionQualityChanged,
  RoomEvent.ConnectionStateChanged,
  RoomEvent.AudioPlaybackStatusChanged,
] as const;

/** A track of another participant that may be shown or played. */
export interface Sent {
  from: RemoteParticipant;
  publication: RemoteTrackPublication;
}

export interface RoomState {
  isConnected: boolean;
  isReconnecting: boolean;
  others: readonly RemoteParticipant[];
  sent: readonly Sent[];
  /** Cameras that are on. */
  cameras: readonly Sent[];
  screen: Sent | undefined;
  isMicOn: boolean;
}

export const hasWeakLink = ({ connectionQuality: quality }: Participant): boolean =>
  quality === ConnectionQuality.Poor || quality === ConnectionQuality.Lost;

/**
 * The person whose network is weak. The notice stays for a while after the network has recovered, and still names the
 * same person then, unless that one has left. `last` is the previous result.
 */
export function weakPerson(me: Participant, others: readonly Participant[], last?: Participant) {
  const everybody = [me, ...others];
  return everybody.find(hasWeakLink) ?? everybody.find((person) => person === last);
}

function read(room: Room, isEncrypted: boolean): RoomState {
  const others = [...room.remoteParticipants.values()];
  const sent = others.flatMap((from) =>
    [...from.trackPublications.values()]
      .map((publication) => ({ from, publication: publication as RemoteTrackPublication }))
      .filter(({ publication }) => isPlayable(publication, isEncrypted)),
  );
  const from = (source: Track.Source) =>
    sent.filter(({ publication }) => publication.source === source && !publication.isMuted);
  return {
    isConnected: room.state === ConnectionState.Connected,
    isReconnecting: room.state === ConnectionState.Reconnecting || room.state === ConnectionState.SignalReconnecting,
    others,
    sent,
    cameras: from(Track.Source.Camera),
    screen: from(Track.Source.ScreenShare).find(({ publication }) => publication.track),
    isMicOn: room.localParticipant.isMicrophoneEnabled,
  };
}

/** Rerenders the component on each change in the room. */
export function useRoomState(room: Room, isEncrypted: boolean): RoomState {
  const [, redraw] = useReducer((count: number) => count + 1, 0);
  useEffect(() => {
    for (const event of CHANGES) room.on(event, redraw);
    // The room may have changed since the first render.
    redraw();
    return () => {
      for (const event of CHANGES) room.off(event, redraw);
    };
  }, [room]);
  return read(room, isEncrypted);
}
