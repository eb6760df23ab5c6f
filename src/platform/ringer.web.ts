import { Asset } from 'expo-asset';
import type { Ringer } from './types';

export const ringer: Ringer = {
  play(file, { loops, volume }) {
    const sound = new Audio(Asset.fromModule(file).uri);
    sound.loop = loops;
    sound.volume = volume;
    const start = () => {
      if (!sound.ended) sound.play().catch(() => {});
    };
    start();
    // Browsers block sound until the user has touched the page.
    window.addEventListener('pointerdown', start, { once: true });
    return () => {
      window.removeEventListener('pointerdown', start);
      sound.pause();
    };
  },
};
