import * as Location from 'expo-location';
import type { Position } from './types';

const PATIENCE_MS = 20_000;

export const position: Position = {
  async now() {
    // The phone's own search for a position has no end.
    let timer: ReturnType<typeof setTimeout> | undefined;
    const late = new Promise<never>((_, reject) => {
      timer = setTimeout(() => reject(new Error('No position was found')), PATIENCE_MS);
    });
    try {
      const search = Location.getCurrentPositionAsync({ accuracy: Location.Accuracy.Balanced });
      const { coords } = await Promise.race([search, late]);
      return { lat: coords.latitude, lng: coords.longitude };
    } finally {
      clearTimeout(timer);
    }
  },
};
