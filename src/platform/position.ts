import * as Location from 'expo-location';
import type { Place, Position } from './types';

const PATIENCE_MS = 20_000;
const ROUGH_PATIENCE_MS = 25_000;
const ROUGH_MAX_AGE_MS = 600_000;

async function locate(accuracy: Location.Accuracy, patience: number): Promise<Place> {
  // The phone's own search for a position never times out.
  let timer: ReturnType<typeof setTimeout> | undefined;
  const late = new Promise<never>((_, reject) => {
    timer = setTimeout(() => reject(new Error('No position was found')), patience);
  });
  try {
    return placeOf(await Promise.race([Location.getCurrentPositionAsync({ accuracy }), late]));
  } finally {
    clearTimeout(timer);
  }
}

const placeOf = ({ coords }: Location.LocationObject): Place => ({ lat: coords.latitude, lng: coords.longitude });

export const position: Position = {
  now: () => locate(Location.Accuracy.Balanced, PATIENCE_MS),

  async rough() {
    const last = await Location.getLastKnownPositionAsync({ maxAge: ROUGH_MAX_AGE_MS }).catch(() => null);
    return last ? placeOf(last) : locate(Location.Accuracy.Low, ROUGH_PATIENCE_MS);
  },
};
