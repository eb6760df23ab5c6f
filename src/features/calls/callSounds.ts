/** The ring of the phone that is called, and what the caller hears. One sounds at a time. */
import { type AudioPlayer, createAudioPlayer, setAudioModeAsync } from 'expo-audio';
import { Vibration } from 'react-native';
import { logFailure } from '@/foundation/errors';
import { RuzuCall } from '@/foundation/phone/companion';
import { endPlayer } from '@/foundation/phone/endPlayer';
import { soundFile } from '@/foundation/ui/sounds';
import type { CallSound } from './callState';

const SHAKES = [0, 800, 1200];

let stop = () => {};

export function stopCallSound(): void {
  const end = stop;
  stop = () => {};
  end();
}

export function playCallSound(sound: CallSound): void {
  stopCallSound();
  if (sound === 'ring' && RuzuCall.canRing) {
    RuzuCall.startRingtone();
    stop = RuzuCall.stopRingtone;
    return;
  }
  let player: AudioPlayer | undefined;
  let isOver = false;
  stop = () => {
    isOver = true;
    if (player) endPlayer(player);
    if (sound === 'ring') Vibration.cancel();
  };
  if (sound === 'ring') Vibration.vibrate(SHAKES, true);
  // A phone that was put on silent does not ring, but whoever calls wants to hear how it goes.
  setAudioModeAsync({ playsInSilentMode: sound !== 'ring' })
    .then(() => {
      if (isOver) return;
      player = createAudioPlayer(soundFile(sound)!);
      player.loop = sound !== 'busy';
      player.volume = sound === 'ring' ? 1 : 0.5;
      player.play();
    })
    .catch((error) => logFailure('The sound of a call', error));
}
