/** Puts a call on hold: stops sending and receiving media, and tells the others. */
import { type RemoteTrackPublication, type Room, RoomEvent, Track } from 'livekit-client';
import { useEffect, useState } from 'react';
import { callChoices, rememberChoices } from './choices';
import { onJson, sendJson } from './dataMessages';
import { muteMicrophone } from './microphone';

const TOPIC = 'ruzu-hold';

/** Pauses all remote media, including tracks that arrive later. Returns the function that resumes them. */
function pauseOthers(room: Room): () => void {
  const paused = new Set<RemoteTrackPublication>();
  const pause = (publication: RemoteTrackPublication) => {
    paused.add(publication);
    publication.setEnabled(false);
  };
  for (const { trackPublications } of room.remoteParticipants.values()) {
    for (const publication of trackPublications.values()) {
      if (publication.isSubscribed) pause(publication as RemoteTrackPublication);
    }
  }
  const subscribed = (_track: unknown, publication: RemoteTrackPublication) => pause(publication);
  room.on(RoomEvent.TrackSubscribed, subscribed);
  return () => {
    room.off(RoomEvent.TrackSubscribed, subscribed);
    for (const publication of paused) publication.setEnabled(true);
  };
}

/** Tells the others, including people who join later, whether this user has put the call on hold. */
function announceHold(room: Room, isHeld: boolean): () => void {
  const tell = (hold: boolean) => sendJson(room, TOPIC, { hold });
  const tellNewcomer = () => tell(isHeld);
  if (isHeld) tell(true);
  room.on(RoomEvent.ParticipantConnected, tellNewcomer);
  return () => {
    room.off(RoomEvent.ParticipantConnected, tellNewcomer);
    if (isHeld && room.state === 'connected') tell(false);
  };
}

/** The others who have put the call on hold: their identities with their names, which may be empty. */
export function useHolders(room: Room): ReadonlyMap<string, string> {
  const [holders, setHolders] = useState<ReadonlyMap<string, string>>(new Map());
  useEffect(() => {
    const change = (identity: string, name?: string) =>
      setHolders((old) => {
        if (name === undefined && !old.has(identity)) return old;
        const next = new Map(old);
        if (name === undefined) next.delete(identity);
        else next.set(identity, name);
        return next;
      });
    const left = ({ identity }: { identity: string }) => change(identity);
    const stop = onJson(room, TOPIC, ({ hold }, { identity, name }) =>
      change(identity, hold === true ? (name ?? '') : undefined),
    );
    room.on(RoomEvent.ParticipantDisconnected, left);
    return () => {
      stop();
      room.off(RoomEvent.ParticipantDisconnected, left);
    };
  }, [room]);
  return holders;
}

interface Holding {
  isConnected: boolean;
  choicesKey: string;
}

export function useHold(room: Room, { isConnected, choicesKey }: Holding) {
  const [isHeld, setHeld] = useState(() => callChoices(choicesKey).held);

  useEffect(() => {
    if (!isConnected) return;
    const stopTelling = announceHold(room, isHeld);
    const resumeOthers = isHeld ? pauseOthers(room) : undefined;
    return () => {
      stopTelling();
      resumeOthers?.();
    };
  }, [room, isConnected, isHeld]);

  /** `resume` restores what was on, even if the room has been replaced meanwhile. */
  function hold(camera: { isOn: boolean; turnOff(): void }) {
    const { localParticipant } = room;
    rememberChoices(choicesKey, {
      held: true,
      // Not `isMicrophoneEnabled`, which is false while the room reconnects.
      beforeHold: { mic: !callChoices(choicesKey).micOff, camera: camera.isOn },
    });
    setHeld(true);
    muteMicrophone(room);
    if (camera.isOn) camera.turnOff();
    if (localParticipant.getTrackPublication(Track.Source.ScreenShare)) {
      localParticipant.setScreenShareEnabled(false).catch(() => {});
    }
  }

  function resume() {
    const { beforeHold } = callChoices(choicesKey);
    // `beforeHold.mic` is false if a host muted the user during the hold.
    rememberChoices(choicesKey, { held: false, micOff: !beforeHold.mic });
    setHeld(false);
    return beforeHold;
  }

  return { isHeld, hold, resume };
}
