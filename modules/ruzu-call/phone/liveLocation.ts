/**
 * Shares where this phone is, also while the app is in the background: Android then shows a notification for as long as it lasts.
 * That may only begin while the app is in front, but goes on when it is left, or ended by the system.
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

/** The phone answers later. Each change waits for the one before, and goes by what holds then. */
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
    // Zero, so that positions also arrive from somebody who stands still.
    distanceInterval: 0,
    foregroundService: {
      notificationTitle: texts.liveLocation,
      // Not with whom: everybody who holds the phone can read it.
      notificationBody: texts.liveUntil(Math.max(...shares.map(({ until }) => until))),
    },
  });
}

/** What the phone tells of its position. */
export async function hear(data: unknown): Promise<void> {
  const { locations } = (data ?? {}) as { locations?: { coords: { latitude: number; longitude: number } }[] };
  const coords = locations?.at(-1)?.coords;
  await sharing.write(coords && { lat: coords.latitude, lng: coords.longitude });
  if (sharing.all().size) return;
  // The script may be ended right after.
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

/** Ends what is over by now, and goes on with the rest. */
async function resume(): Promise<void> {
  if (!sharing.all().size || appState.appPhase() !== 'active') return;
  await sharing.write();
  follow();
}

appState.onAppPhase(resume);
// The app has just started, or speaks another language now.
onPhoneTexts(resume);
