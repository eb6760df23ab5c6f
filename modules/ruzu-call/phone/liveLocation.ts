/**
 * Shares this phone's position, even in the background, where Android shows a notification for it. Tracking can only start
 * while the app is in front, but continues after the user leaves the app or the system ends it.
 */
import { logFailure } from '@/foundation/errors';
import { flushPrefs } from '@/foundation/stores/prefs';
import { appState } from '@/platform/appState';
import { createLiveSharing, MOVING_MS } from '../liveSharing';
import type { Operations } from '../operations';
import { LIVE_TASK } from './liveTask';
import { onPhoneTexts, phoneTexts } from './phoneTexts';

const location = () => require('expo-location') as typeof import('expo-location');

const sharing = createLiveSharing(follow);
let last: Promise<unknown> = Promise.resolve();

/** Starting and stopping take time. Each change waits for the previous one, and then uses the current shares. */
function follow(): void {
  last = last.then(adjust).catch((error) => logFailure('Following the position', error));
}

async function adjust(): Promise<void> {
  const { Accuracy, hasStartedLocationUpdatesAsync, startLocationUpdatesAsync, stopLocationUpdatesAsync } = location();
  const shares = [...sharing.all().values()];
  if (!shares.length) {
    if (await hasStartedLocationUpdatesAsync(LIVE_TASK)) await stopLocationUpdatesAsync(LIVE_TASK);
    return;
  }
  if (appState.appPhase() !== 'active') return;
  const texts = phoneTexts();
  await startLocationUpdatesAsync(LIVE_TASK, {
    accuracy: Accuracy.High,
    timeInterval: MOVING_MS,
    // With a distance of zero, positions also arrive while the user stands still.
    distanceInterval: 0,
    foregroundService: {
      notificationTitle: texts.liveLocation,
      // The text doesn't name the recipient, because anyone who holds the phone can read it.
      notificationBody: texts.liveUntil(Math.max(...shares.map(({ until }) => until))),
    },
  });
}

/** Handles new positions from the phone's background task. */
export async function hear(data: unknown): Promise<void> {
  const { locations } = (data ?? {}) as { locations?: { coords: { latitude: number; longitude: number } }[] };
  const coords = locations?.at(-1)?.coords;
  await sharing.write(coords && { lat: coords.latitude, lng: coords.longitude });
  if (sharing.all().size) return;
  // The system may end the script right after this.
  flushPrefs();
  // Also called without shares: it then stops the tracking that an earlier run of the app left on.
  follow();
  await last;
}

export const liveLocation: Partial<Operations> = {
  startLiveLocation: (messageId, token, key, until) => sharing.start(messageId, { token, key, until }),
  stopLiveLocation: sharing.stop,
  liveShares: () => [...sharing.all().keys()],
};

/** Removes the shares that have ended, and continues with the others. */
async function resume(): Promise<void> {
  if (!sharing.all().size || appState.appPhase() !== 'active') return;
  await sharing.write();
  follow();
}

appState.onAppPhase(resume);
// The app has just started, or its language has changed.
onPhoneTexts(resume);
