import type { AudioPlayer } from 'expo-audio';

/** Stops the sound at once. After `remove` alone, the phone plays on and holds its decoder until garbage collection. */
export function endPlayer(player: AudioPlayer): void {
  player.pause();
  player.remove();
  player.release();
}
