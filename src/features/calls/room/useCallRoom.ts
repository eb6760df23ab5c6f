/** Combines everything that a room does into one model for its views. */
import { type Room, Track } from 'livekit-client';
import { useEffect, useRef, useState } from 'react';
import { ensurePermission } from '@/foundation/ui/permissions';
import { useI18n } from '@/i18n/engine';
import type { CallRoomProps } from '../roomTypes';
import { useBlockedSound } from './blockedSound';
import { callChoices, rememberChoices } from './choices';
import { useEffects } from './effects';
import { useHold, useHolders } from './hold';
import { useHostControls } from './hostControls';
import { muteMicrophone, useMicrophone } from './microphone';
import { useReactions } from './reactions';
import { type Sent, useRoomState } from './roomState';
import { useSoundOutput } from './soundOutput';
import { useCallTranslation } from './translation/useCallTranslation';
import { useCamera } from './useCamera';
import { useSteady } from './useNotices';
import { usePhone } from './usePhone';
import { useRoomReports } from './useRoomReports';

/** Subscribes to each remote track once, so that a track that is switched off later stays off. */
function useSubscriptions(isInCall: boolean, sent: readonly Sent[]): void {
  const asked = useRef(new WeakSet<object>());
  useEffect(() => {
    if (!isInCall) return;
    for (const { publication } of sent) {
      if (asked.current.has(publication)) continue;
      asked.current.add(publication);
      if (!publication.isDesired) publication.setSubscribed(true);
    }
  }, [isInCall, sent]);
}

/** When this device first saw the call answered. */
function useAnswerTime(answered: boolean, choicesKey: string): number | null {
  const [since, setSince] = useState(() => callChoices(choicesKey).since);
  useEffect(() => {
    if (!answered || since !== null) return;
    const now = Date.now();
    rememberChoices(choicesKey, { since: now });
    setSince(now);
  }, [answered, since, choicesKey]);
  return since;
}

/** The other's microphone is muted until they have learned that the call was answered. */
const SETTLED_AFTER_MS = 2000;

function useIsSettled(answered: boolean): boolean {
  const [isSettled, setSettled] = useState(false);
  useEffect(() => {
    if (!answered) return;
    const timer = setTimeout(() => setSettled(true), SETTLED_AFTER_MS);
    return () => clearTimeout(timer);
  }, [answered]);
  return isSettled;
}

export type CallRoomModel = ReturnType<typeof useCallRoom>;

export function useCallRoom(room: Room, props: CallRoomProps) {
  const { active, answered, isGroup, title, callId, partnerId, roomName } = props;
  const { t } = useI18n();
  const state = useRoomState(room, !!props.e2eeKey);
  const { isConnected, cameras, sent } = state;
  const choicesKey = callId ?? roomName ?? props.token;
  const isInCall = active && isConnected;

  const { isHeld, hold, resume } = useHold(room, { isConnected, choicesKey });
  const holders = useHolders(room);
  const microphone = useMicrophone(room, { isInCall, answered, choicesKey });
  const isSoundBlocked = useBlockedSound(room, sent, isInCall && microphone.isStarted && !isHeld);
  const cameraControls = useCamera(room, state, {
    active,
    answered,
    video: props.video,
    isGroup,
    videoMaxPeople: props.videoMaxPeople,
    choicesKey,
    isHeld,
  });
  const { camera, isOn: isCameraOn } = cameraControls;
  const host = useHostControls(room, isGroup ? roomName : undefined, isConnected, () => {
    // Resuming a held call must not turn the microphone on again.
    const { beforeHold } = callChoices(choicesKey);
    rememberChoices(choicesKey, { micOff: true, beforeHold: { ...beforeHold, mic: false } });
    muteMicrophone(room);
  });
  const effects = useEffects(cameraControls);
  const reactions = useReactions(room, isConnected);
  const hasPictures = isCameraOn || cameras.length > 0;
  const sound = useSoundOutput(hasPictures || props.video);
  const since = useAnswerTime(answered, choicesKey);
  const isSettled = useIsSettled(answered);
  // Somebody who muted before a reload or a lost connection returns without a microphone.
  const isPartnerSilent = useSteady(
    answered &&
      state.others.some((one) => one.identity === partnerId && !one.getTrackPublication(Track.Source.Microphone)),
  );
  useSubscriptions(isInCall, sent);
  useRoomReports(state, host.kicked, props);
  usePhone({
    active,
    title,
    hasPictures,
    usesCamera: props.video || isCameraOn,
    isAtEar: sound.output === 'earpiece',
  });

  const translation = useCallTranslation(room, {
    mediaKey: props.e2eeKey ?? null,
    lang: props.lang ?? 'en',
    isConnected: isInCall,
    callId,
    isHeard: state.isMicOn && !isHeld,
  });

  return {
    room,
    state,
    me: room.localParticipant,
    since,
    isSettled,
    isPartnerSilent,
    isHeld,
    holders,
    microphone,
    cameraControls,
    isCameraOn,
    hasPictures,
    host,
    effects,
    reactions,
    sound,
    isSoundBlocked,
    translation,

    async toggleCamera() {
      if (!isCameraOn) {
        // A call that started as a voice call has no camera permission yet.
        if (!(await ensurePermission('camera', t))) return;
        sound.leaveEar();
      }
      cameraControls.toggle();
    },
    toggleHold() {
      if (!isHeld) return hold({ isOn: isCameraOn, turnOff: camera.turnOff });
      const before = resume();
      if (before.mic) microphone.turnOn();
      if (!before.camera || isCameraOn) return;
      sound.leaveEar();
      cameraControls.toggle();
    },
  };
}
