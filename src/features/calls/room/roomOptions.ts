/** Options for joining rooms, and for opening and publishing cameras. All functions here are pure. */
import {
  type AudioCaptureOptions,
  type RoomOptions,
  type TrackPublishOptions,
  type VideoCaptureOptions,
  VideoPresets,
} from 'livekit-client';
import { device } from '@/platform/device';
import type { CallPrefs } from './callPrefs';
import type { QualityRung } from './ladder';

/** The only codec that every phone encodes well enough. The name also selects the rungs in `ladder`. */
export const CODEC = 'vp8';

const WEAK_PHONE_BYTES = 2_600_000_000;

/** An unknown amount of memory counts as enough. */
const weakPhone = (memory: number | null | undefined): boolean => !!memory && memory > 0 && memory < WEAK_PHONE_BYTES;
export const isWeakPhone = weakPhone(device.totalMemory);

const CAPTURE = { width: 1280, height: 720, frameRate: 30 };
const CAPTURE_WEAK = { width: 1280, height: 720, frameRate: 24 };
const GROUP_CAPTURE = { width: 640, height: 480, frameRate: 24 };
const GROUP_CAPTURE_LOW = { width: 480, height: 360, frameRate: 20 };

export type Facing = 'user' | 'environment';

interface CallKind {
  isGroup: boolean;
  lowData: boolean;
  isWeak?: boolean;
}

export function cameraCapture(
  { isGroup, lowData, isWeak = isWeakPhone }: CallKind,
  facing: Facing,
): VideoCaptureOptions {
  const forGroup = lowData ? GROUP_CAPTURE_LOW : GROUP_CAPTURE;
  const forTwo = isWeak ? CAPTURE_WEAK : CAPTURE;
  return { facingMode: facing, resolution: isGroup ? forGroup : forTwo };
}

/** The platform's noise filter is the only one available, so the user's setting controls that. */
const microphoneCapture = (noiseFilter: boolean): AudioCaptureOptions => ({
  echoCancellation: true,
  autoGainControl: true,
  noiseSuppression: noiseFilter,
  voiceIsolation: noiseFilter,
  channelCount: 1,
});

const SMALL_LAYER = [VideoPresets.h180];
const groupEncoding = (lowData: boolean) => (lowData ? { kbps: 350, fps: 20 } : { kbps: 600, fps: 24 });

const encoding = ({ kbps, fps }: Pick<QualityRung, 'kbps' | 'fps'>) => ({
  maxBitrate: 1000 * kbps,
  maxFramerate: fps,
  priority: 'high' as const,
});

export function roomOptions(
  prefs: Pick<CallPrefs, 'noiseFilter' | 'lowData'>,
  isGroup: boolean,
  isWeak = isWeakPhone,
): RoomOptions {
  const { lowData } = prefs;
  return {
    adaptiveStream: isGroup && { pixelDensity: 'screen' },
    dynacast: isGroup,
    videoCaptureDefaults: cameraCapture({ isGroup, lowData, isWeak }, 'user'),
    audioCaptureDefaults: microphoneCapture(prefs.noiseFilter),
    publishDefaults: {
      videoCodec: CODEC,
      simulcast: false,
      videoSimulcastLayers: SMALL_LAYER,
      videoEncoding: encoding(lowData ? { kbps: 320, fps: 18 } : { kbps: 600, fps: 24 }),
      degradationPreference: isWeak ? 'maintain-resolution' : 'balanced',
      audioPreset: { maxBitrate: lowData ? 24_000 : 40_000, priority: 'high' },
      dtx: false,
      red: true,
      stopMicTrackOnMute: false,
      backupCodec: false,
    },
    disconnectOnPageLeave: false,
  };
}

/**
 * `rung`: the initial quality of a one-to-one call. Group calls send two sizes, and each phone receives the one that it
 * shows.
 */
export const publishOptions = ({ isGroup, lowData }: CallKind, rung: QualityRung): TrackPublishOptions => ({
  videoCodec: CODEC,
  simulcast: isGroup,
  videoSimulcastLayers: SMALL_LAYER,
  videoEncoding: encoding(isGroup ? groupEncoding(lowData) : rung),
  backupCodec: false,
});
