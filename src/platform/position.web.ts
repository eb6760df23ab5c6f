import type { Place, Position } from './types';

const PATIENCE_MS = 20_000;
/** The user denied the permission. After any other error the browser keeps searching. */
const PERMISSION_DENIED = 1;

/**
 * Emits each new position until the returned function is called. `onLost`: the device has lost its position for now.
 */
export function followPosition(onMove: (place: Place) => void, onRefused: () => void, onLost = () => {}): () => void {
  const watch = navigator.geolocation.watchPosition(
    ({ coords }) => onMove({ lat: coords.latitude, lng: coords.longitude }),
    ({ code }) => (code === PERMISSION_DENIED ? onRefused() : onLost()),
    { maximumAge: 10_000 },
  );
  return () => navigator.geolocation.clearWatch(watch);
}

export const position: Position = {
  now: () =>
    new Promise((resolve, reject) => {
      const end = () => {
        stop();
        clearTimeout(timer);
      };
      const fail = () => {
        end();
        reject(new Error('No position was found'));
      };
      const timer = setTimeout(fail, PATIENCE_MS);
      const stop = followPosition((place) => {
        end();
        resolve(place);
      }, fail);
    }),

  rough: () =>
    new Promise((resolve, reject) =>
      navigator.geolocation.getCurrentPosition(
        ({ coords }) => resolve({ lat: coords.latitude, lng: coords.longitude }),
        reject,
        { maximumAge: 600_000, timeout: 25_000 },
      ),
    ),
};
