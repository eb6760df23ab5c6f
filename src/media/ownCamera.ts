/** Opens the app's own camera from any screen. */
import { readPref } from '@/foundation/stores/prefs';
import type { MediaItem } from './pick';

export interface CameraRequest {
  photoOnly: boolean;
  /** 0 when only photos are allowed. */
  maxVideoMs: number;
}

/** "gallery": the user wants to choose from the phone's library instead. */
export type CameraAnswer = MediaItem[] | 'cancelled' | 'gallery';

type Camera = (request: CameraRequest) => Promise<CameraAnswer>;
let camera: Camera | null = null;

/** The camera registers itself while it is mounted. */
export function setOwnCamera(next: Camera | null): void {
  camera = next;
}

/** Users can choose the phone's camera app instead. */
export const ownCameraAvailable = () => camera !== null && readPref('phoneCamera', '0') !== '1';

export const openOwnCamera = async (request: CameraRequest): Promise<CameraAnswer> =>
  camera ? camera(request) : 'cancelled';
