/** The microphone of a room. Once it is muted, even by a host, only the user can turn it on again. */
import {
  type LocalTrackPublication,
  type Participant,
  type Room,
  RoomEvent,
  Track,
  type TrackPublication,
} from 'livekit-client';
import { useEffect } from 'react';
import { callChoices, rememberChoices } from './choices';

export function useMicrophone(room: Room, isInCall: boolean, choicesKey: string) {
  const { localParticipant } = room;
  const turn = (on: boolean) => void localParticipant.setMicrophoneEnabled(on).catch(() => {});

  useEffect(() => {
    if (!isInCall) return;
    const { micOff, held } = callChoices(choicesKey);
    const published: LocalTrackPublication | undefined = localParticipant.getTrackPublication(Track.Source.Microphone);
    if (!micOff && !held && !published) localParticipant.setMicrophoneEnabled(true).catch(() => {});
  }, [isInCall, localParticipant, choicesKey]);

  useEffect(() => {
    // A host or the server may mute the microphone too. Holding the call does so as well, but stores that itself.
    const muted = ({ source }: TrackPublication, { isLocal }: Participant) => {
      const isOwn = isLocal && source === Track.Source.Microphone;
      if (isOwn && !callChoices(choicesKey).held) rememberChoices(choicesKey, { micOff: true });
    };
    room.on(RoomEvent.TrackMuted, muted);
    return () => void room.off(RoomEvent.TrackMuted, muted);
  }, [room, choicesKey]);

  return {
    turn,
    toggle() {
      const wasOn = localParticipant.isMicrophoneEnabled;
      rememberChoices(choicesKey, { micOff: wasOn });
      turn(!wasOn);
    },
  };
}
