/** Restarts a camera that another app, the phone's sleep mode or a lost room has stopped. */
import type { Camera } from './camera';
import { encodedFrames } from './cameraQuality';

const CHECK_MS = 2500;
const MISSES = 2;
const MOST_RESTARTS = 5;
const BETWEEN_FRAMES_MS = 1200;

export function watchCamera(camera: Camera): () => void {
  let misses = 0;
  let restarts = 0;
  const isBroken = () => !camera.isLive() || camera.isMuted();
  const timer = setInterval(() => {
    if (!camera.isNeeded()) {
      misses = 0;
    } else if (!isBroken()) {
      misses = 0;
      restarts = 0;
    } else {
      misses += 1;
      if (misses < MISSES || restarts >= MOST_RESTARTS) return;
      misses = 0;
      restarts += 1;
      camera.restartIfNeeded(isBroken);
    }
  }, CHECK_MS);
  return () => clearInterval(timer);
}

/** Checks the camera after the app was in the background, where it can stop sending without an error. */
export async function checkCamera(camera: Camera): Promise<void> {
  if (!camera.isNeeded()) return;
  if (camera.isLive()) {
    const first = await encodedFrames(camera);
    if (first === undefined) return;
    await new Promise((resolve) => setTimeout(resolve, BETWEEN_FRAMES_MS));
    const second = await encodedFrames(camera);
    if (second === undefined || second > first) return;
  }
  await camera.restartIfNeeded();
}
