import { ExternalE2EEKeyProvider, type Room, RoomEvent, Track } from 'livekit-client';
import { type CSSProperties, useEffect, useRef } from 'react';
import { hasPermission } from '@/foundation/ui/permissions';
import type { MediaDevice, PictureProps } from './mediaTypes';

const style: CSSProperties = { position: 'absolute', inset: 0, width: '100%', height: '100%' };

export function Picture({ track, isWhole, isMirrored }: PictureProps) {
  const video = useRef<HTMLVideoElement>(null);
  useEffect(() => {
    const element = video.current!;
    track.attach(element);
    return () => void track.detach(element);
  }, [track]);
  return (
    <video
      ref={video}
      muted
      playsInline
      aria-hidden
      style={{ ...style, objectFit: isWhole ? 'contain' : 'cover', transform: isMirrored ? 'scaleX(-1)' : undefined }}
    />
  );
}

const isSilent = ({ remoteParticipants }: Room) =>
  [...remoteParticipants.values()]
    .flatMap(({ audioTrackPublications }) => [...audioTrackPublications.values()])
    .some(({ track }) => track?.attachedElements.some(({ paused }) => paused));

/** Browsers decide at once whether an element may play. The client's promise also waits for its first sound. */
function tryToPlay(room: Room): boolean {
  if (isSilent(room)) room.startAudio().catch(() => {});
  return !isSilent(room);
}

export const media: MediaDevice = {
  prepare() {},

  async encrypt(key, isHere) {
    const keyProvider = new ExternalE2EEKeyProvider();
    await keyProvider.setKey(key);
    const worker = new Worker(new URL('./cipherWorker', window.location.href));
    // This listener runs before the room's own, which throws when the worker answers for a participant who has just left.
    worker.addEventListener('message', (event) => {
      const { kind, data } = event.data;
      if (kind === 'enable' && data.participantIdentity && !isHere(data.participantIdentity))
        event.stopImmediatePropagation();
    });
    return { options: { keyProvider, worker }, close: () => worker.terminate() };
  },

  hear(room, isPlayable) {
    room
      .on(RoomEvent.TrackSubscribed, (track, publication) => {
        if (track.kind === Track.Kind.Audio && isPlayable(publication)) document.body.append(track.attach());
      })
      .on(RoomEvent.TrackUnsubscribed, (track) => {
        if (track.kind === Track.Kind.Audio) for (const element of track.detach()) element.remove();
      })
      // Browsers block audio until the user has clicked on the page.
      .on(RoomEvent.AudioPlaybackStatusChanged, () => {
        const start = () => room.startAudio().catch(() => {});
        if (!room.canPlaybackAudio) window.addEventListener('click', start, { once: true, capture: true });
      });
  },

  /**
   * On a page that the user hasn't touched, for example after a reload, browsers start audio only while it uses the microphone
   * or the camera. Somebody who is muted uses neither. So this opens the microphone for a moment, without publishing it:
   * what plays then goes on playing.
   */
  async startPlaying(room) {
    if (tryToPlay(room)) return true;
    // On some phones, a second microphone would silence the first.
    const hasMicrophone = !!room.localParticipant.getTrackPublication(Track.Source.Microphone);
    if (hasMicrophone || !(await hasPermission('microphone'))) return false;
    const microphone = await navigator.mediaDevices.getUserMedia({ audio: true }).catch(() => null);
    const plays = tryToPlay(room);
    for (const track of microphone?.getTracks() ?? []) track.stop();
    return plays;
  },

  async startSound() {},
  async stopSound() {},
  choosesOutput: false,
  outputs: async () => [],
  async selectOutput() {},

  losesPictures: false,
  canSwitchCamera: ({ mediaStreamTrack }) => !!mediaStreamTrack.getSettings().facingMode,
  canShareScreen: !!navigator.mediaDevices?.getDisplayMedia,
  // The call continues in a small window inside the app.
  canMinimize: false,
  minimize() {},
  setEffects() {},
  hasEffects: false,
  usesScreenReader: async () => false,
};
