/** What a camera sees, and the way to take pictures and films of it. */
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
   * Ends with the address of the film, whatever stopped it: `stop`, a limit, or the system. Null when nothing was filmed.
   * Must not be called before the lens is ready for films.
   */
  film(limits: Film): Promise<string | null>;
  stop(): void;
}

/** What this device offers. */
export interface LensAbilities {
  /** A light to take pictures by. */
  light: boolean;
  /** A second camera. */
  flip: boolean;
}

export interface LensProps {
  ref: Ref<LensHandle>;
  facing: 'front' | 'back';
  /** Films have sound, so they need the microphone too. */
  mode: 'picture' | 'video';
  flash?: 'off' | 'auto' | 'on';
  torch?: boolean;
  /** From 0 to 1, the largest that the camera has. */
  zoom?: number;
  /** "480p" is for round films. */
  quality: '480p' | '720p';
  /** Of films, in bits per second. */
  bitRate?: number;
  /** Called anew after each change of `facing` or `mode`. */
  onReady: (abilities: LensAbilities) => void;
  onFail: () => void;
}

/** Phones have both, and one that has not takes its pictures without. */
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
