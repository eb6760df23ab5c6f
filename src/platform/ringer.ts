import { type AudioPlayer, createAudioPlayer, setAudioModeAsync } from 'expo-audio';
import type { Ringer } from './types';

export const ringer: Ringer = {
  play(file, { loops, volume, whenSilent }) {
    let player: AudioPlayer | undefined;
    let isOver = false;
    setAudioModeAsync({ playsInSilentMode: whenSilent })
      .catch(() => {})
      .then(() => {
        if (isOver) return;
        player = createAudioPlayer(file);
        player.loop = loops;
        player.volume = volume;
        player.play();
      })
      // If the sound fails, the call still shows on the screen.
      .catch(() => {});
    return () => {
      isOver = true;
      player?.pause();
      player?.remove();
      player?.release();
      player = undefined;
    };
  },
};
