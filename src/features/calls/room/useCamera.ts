/** Decides when the camera of a room opens, publishes and is monitored. */
import { type Room, Track } from 'livekit-client';
import { useEffect, useMemo, useState } from 'react';
import { createStore, type Store } from '@/foundation/stores/store';
import { appState } from '@/platform/appState';
import { network } from '@/platform/network';
import type { CallRoomProps } from '../roomTypes';
import { type Camera, createCamera } from './camera';
import { watchQuality } from './cameraQuality';
import { checkCamera, watchCamera } from './cameraWatch';
import { exchangeCapabilities } from './capabilities';
import { callChoices, rememberChoices } from './choices';
import { keepMuted } from './keepMuted';
import { media } from './media';
import type { RoomState } from './roomState';
import { useLatest } from './useLatest';

const WAIT_FOR_PEER_MS = 1500;
const AFTER_RETURN_MS = 700;
const SUBSCRIBE_AGAIN_MS = 300;
const DEFAULT_MOST_WITH_VIDEO = 6;

interface Call extends Pick<CallRoomProps, 'active' | 'answered' | 'video' | 'isGroup' | 'videoMaxPeople'> {
  choicesKey: string;
  isHeld: boolean;
}

/** Whether the user's camera may turn on by itself. Too many videos would overload phones and networks. */
export function mayStartCamera(call: Pick<Call, 'isGroup' | 'videoMaxPeople'>, othersSending: number): boolean {
  const most = call.videoMaxPeople ?? DEFAULT_MOST_WITH_VIDEO;
  return !call.isGroup || most === 0 || othersSending + 1 <= most;
}

export interface CameraControls {
  camera: Camera;
  /** The user sees their own camera, even if it isn't published yet. */
  isOn: boolean;
  toggle(): void;
  /** Camera statistics for troubleshooting. */
  diagnosis: Store<string>;
}

export function useCamera(room: Room, state: RoomState, call: Call): CameraControls {
  const { isConnected, others } = state;
  const latest = useLatest({ ...call, state });
  const [hasStarted, setStarted] = useState(false);
  const [heard, setHeard] = useState<ReadonlySet<string>>(new Set());
  const diagnosis = useMemo(() => createStore(''), []);
  const camera = useMemo(
    () =>
      createCamera(room, {
        isGroup: () => latest.current.isGroup || room.remoteParticipants.size > 1,
        // The camera turns on again right after the call resumes, before the next render.
        isHeld: () => callChoices(latest.current.choicesKey).held,
        // The phone that rings is in the room already, and must not see anything yet.
        isAnswered: () => latest.current.answered,
      }),
    [room, latest],
  );
  const { track, isPublished } = camera.state.use();
  // Not `isCameraEnabled`, which is false while the room reconnects.
  const isOn = !!track && !track.isMuted;

  useEffect(() => () => camera.close(), [camera]);
  useEffect(() => keepMuted(room, Track.Source.Camera, camera.isNeeded), [room, camera]);

  const { camOff = !call.video } = callChoices(call.choicesKey);
  const startsByItself = call.active && !camOff && isConnected && !hasStarted;
  useEffect(() => {
    if (!startsByItself) return;
    setStarted(true);
    const { choicesKey, state, ...call } = latest.current;
    const { held } = callChoices(choicesKey);
    const othersSending = state.others.filter(({ trackPublications }) => trackPublications.size > 0).length;
    if (!held && mayStartCamera(call, othersSending)) camera.preview();
  }, [startsByItself, camera, latest]);

  useEffect(() => {
    if (!isConnected) return;
    setHeard(new Set());
    return exchangeCapabilities(room, (identity) => setHeard((all) => new Set(all).add(identity)));
  }, [room, isConnected]);

  const isDue = !!track && !isPublished && isConnected && call.answered && !call.isHeld && others.length > 0;
  const waitsForPeer = !call.isGroup && others.length === 1 && !heard.has(others[0]!.identity);
  // A failed publish is retried whenever the participants change.
  const people = others.map(({ identity }) => identity).join();
  // biome-ignore lint/correctness/useExhaustiveDependencies(people): see above.
  useEffect(() => {
    if (!isDue) return;
    const timer = setTimeout(camera.publishIfNeeded, waitsForPeer ? WAIT_FOR_PEER_MS : 0);
    return () => clearTimeout(timer);
  }, [isDue, waitsForPeer, people, camera]);

  useEffect(() => {
    if (!isPublished || !isConnected) return;
    return watchQuality(room, camera, () => latest.current.isHeld, diagnosis.set);
  }, [isPublished, isConnected, room, camera, latest, diagnosis]);

  useEffect(() => {
    let last = network.isKnown() ? network.isWifi() : undefined;
    return network.onNetwork((online, isWifi) => {
      if (!online || isWifi === last) return;
      if (last !== undefined) camera.onNetworkChange();
      last = isWifi;
    });
  }, [camera]);

  const isWatched = call.active && isConnected;
  useEffect(() => (isWatched ? watchCamera(camera) : undefined), [isWatched, camera]);

  useEffect(() => {
    if (!call.active) return;
    const timers: ReturnType<typeof setTimeout>[] = [];
    const stop = appState.onAppPhase((phase) => {
      timers.splice(0).forEach(clearTimeout);
      if (phase !== 'active') return;
      const returned = () => {
        const { isHeld, state } = latest.current;
        if (isHeld || !state.isConnected) return;
        if (media.losesPictures) subscribeAgain(state);
        checkCamera(camera).catch(() => {});
      };
      timers.push(setTimeout(returned, AFTER_RETURN_MS));
    });
    return () => {
      stop();
      timers.forEach(clearTimeout);
    };
  }, [call.active, camera, latest]);

  return {
    camera,
    isOn,
    diagnosis,
    toggle() {
      rememberChoices(call.choicesKey, { camOff: isOn });
      setStarted(true);
      if (isOn) camera.turnOff();
      else camera.turnOn();
    },
  };
}

function subscribeAgain({ sent }: RoomState): void {
  for (const { publication } of sent) {
    if (publication.kind !== Track.Kind.Video || !publication.isSubscribed) continue;
    publication.setSubscribed(false);
    setTimeout(() => publication.setSubscribed(true), SUBSCRIBE_AGAIN_MS);
  }
}
