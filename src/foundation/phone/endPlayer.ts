import type { AudioPlayer } from 'expo-audio';

/** Silence at once. After `remove` alone the phone would play on, and hold its decoder, until the script's memory is cleared up. */
export function endPlayer(player: AudioPlayer): void {
  player.pause();
  player.remove();
  player.release();
}
