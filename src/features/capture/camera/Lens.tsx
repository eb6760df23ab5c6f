/** The camera's live picture, with functions to take photos and videos. */
import { CameraView } from 'expo-camera';
import { type Ref, useImperativeHandle, useRef } from 'react';
import { StyleSheet } from 'react-native';
import type { Picture } from '@/platform/types';

interface Film {
  maxMs: number;
  maxBytes?: number;
}

export interface LensHandle {
  takePicture(): Promise<Picture>;
  /**
   * Resolves with the URI of the video, whatever ended the recording: `stop`, a limit, or the system. Null when nothing was
   * recorded. Call it only after `onReady` for the mode "video".
   */
  film(limits: Film): Promise<string | null>;
  stop(): void;
}

/** What this device's camera offers. */
export interface LensAbilities {
  /** A flash or torch. */
  light: boolean;
  /** A second camera. */
  flip: boolean;
}

export interface LensProps {
  ref: Ref<LensHandle>;
  facing: 'front' | 'back';
  /** Videos have sound, so the mode "video" needs the microphone too. */
  mode: 'picture' | 'video';
  flash?: 'off' | 'auto' | 'on';
  torch?: boolean;
  /** From 0 to the camera's maximum at 1. */
  zoom?: number;
  /** "480p" is for round videos. */
  quality: '480p' | '720p';
  /** The bit rate of videos in bits per second. */
  bitRate?: number;
  /** Called again after each change of `facing` or `mode`. */
  onReady: (abilities: LensAbilities) => void;
  onFail: () => void;
}

/** Almost all phones have both. On the others, photos are taken without them. */
const PHONE: LensAbilities = { light: true, flip: true };

export function Lens({ ref, bitRate, quality, torch, onReady, onFail, ...settings }: LensProps) {
  const camera = useRef<CameraView>(null);
  useImperativeHandle(ref, () => ({
    async takePicture() {
      const { uri, width, height } = await camera.current!.takePictureAsync({ quality: 0.9 });
      return { uri, width, height };
    },
    async film({ maxMs, maxBytes }) {
      const limits = { maxDuration: Math.round(maxMs / 1000), maxFileSize: maxBytes, codec: 'avc1' as const };
      return (await camera.current!.recordAsync(limits))?.uri ?? null;
    },
    stop: () => camera.current?.stopRecording(),
  }));
  return (
    <CameraView
      ref={camera}
      style={StyleSheet.absoluteFill}
      {...settings}
      enableTorch={torch}
      videoQuality={quality}
      videoBitrate={bitRate}
      animateShutter={false}
      onCameraReady={() => onReady(PHONE)}
      onMountError={onFail}
    />
  );
}
