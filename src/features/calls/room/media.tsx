import {
  AndroidAudioTypePresets,
  AudioSession,
  RNE2EEManager,
  RNKeyProvider,
  registerGlobals,
  VideoTrack,
  type VideoTrackProps,
} from '@livekit/react-native';
import { RoomEvent, Track } from 'livekit-client';
import { useEffect, useState } from 'react';
import { AccessibilityInfo, StyleSheet } from 'react-native';
import { RuzuCall } from '@/foundation/phone/companion';
import { appState } from '@/platform/appState';
import type { MediaDevice, PictureProps, SoundOutput } from './mediaTypes';

/**
 * When the app returns from the background, Android attaches the video's surface late, and the view stays black.
 * Remounting the view after these delays fixes it.
 */
const REDRAW_MS = [400, 1800];

export function Picture({ track, isWhole, isMirrored, isOnTop }: PictureProps) {
  const [redrawn, setRedrawn] = useState(0);
  useEffect(() => {
    let timers: ReturnType<typeof setTimeout>[] = [];
    const stop = appState.onAppPhase((phase) => {
      timers.forEach(clearTimeout);
      timers =
        phase === 'active' ? REDRAW_MS.map((ms) => setTimeout(setRedrawn, ms, (count: number) => count + 1)) : [];
    });
    return () => {
      stop();
      timers.forEach(clearTimeout);
    };
  }, []);
  return (
    <VideoTrack
      key={`${track.sid} ${track.mediaStreamID} ${redrawn}`}
      // A camera that is not published yet has neither a publication nor a participant.
      trackRef={
        { publication: { track, trackSid: track.sid }, source: track.source } as unknown as VideoTrackProps['trackRef']
      }
      style={StyleSheet.absoluteFill as VideoTrackProps['style']}
      objectFit={isWhole ? 'contain' : 'cover'}
      mirror={isMirrored}
      zOrder={isOnTop ? 1 : 0}
    />
  );
}

const OUTPUTS: readonly string[] = ['speaker', 'earpiece', 'headset', 'bluetooth'] satisfies SoundOutput[];
let isPrepared = false;
let canMinimize = false;

export const media: MediaDevice = {
  prepare() {
    if (!isPrepared) registerGlobals();
    isPrepared = true;
    // When a connection attempt times out, the call library asks whether it got an `Event`, which phones don't have.
    globalThis.Event ??= class {} as unknown as typeof Event;
    RuzuCall.hasPictureInPicture().then(
      (has) => {
        canMinimize = has;
      },
      () => {},
    );
  },

  async encrypt(key) {
    const keyProvider = new RNKeyProvider({});
    await keyProvider.setSharedKey(key);
    return { options: { e2eeManager: new RNE2EEManager(keyProvider) }, close: () => keyProvider.dispose() };
  },

  hear(room, isPlayable) {
    // Phones play every audio track as soon as it arrives.
    room.on(RoomEvent.TrackSubscribed, (track, publication) => {
      if (track.kind === Track.Kind.Audio && !isPlayable(publication)) track.mediaStreamTrack.enabled = false;
    });
  },

  startPlaying: async () => true,

  async startSound(video) {
    const between: SoundOutput[] = video ? ['speaker', 'earpiece'] : ['earpiece', 'speaker'];
    await AudioSession.configureAudio({
      android: {
        audioTypeOptions: AndroidAudioTypePresets.communication,
        preferredOutputList: ['bluetooth', 'headset', ...between],
      },
      ios: { defaultOutput: video ? 'speaker' : 'earpiece' },
    }).catch(() => {});
    await AudioSession.startAudioSession().catch(() => {});
  },
  stopSound: () => AudioSession.stopAudioSession().catch(() => {}),
  choosesOutput: true,
  outputs: async () => (await AudioSession.getAudioOutputs()).filter((name) => OUTPUTS.includes(name)) as SoundOutput[],
  selectOutput: (output) => AudioSession.selectAudioOutput(output).catch(() => {}),

  losesPictures: true,
  canSwitchCamera: () => true,
  canShareScreen: true,
  get canMinimize() {
    return canMinimize;
  },
  minimize: () => void RuzuCall.enterPictureInPicture(),
  setEffects({ mediaStreamTrack }, names) {
    (mediaStreamTrack as { _setVideoEffects?(names: readonly string[]): void })._setVideoEffects?.(names);
  },
  // No package brings the image processing that the names stand for.
  hasEffects: false,
  usesScreenReader: () => AccessibilityInfo.isScreenReaderEnabled(),
};
