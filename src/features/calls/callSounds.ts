/** The ringtone of incoming calls and the tones that callers hear. Only one of them plays at a time. */
import { Vibration } from 'react-native';
import { RuzuCall } from '@/foundation/phone/companion';
import { soundFile } from '@/foundation/ui/sounds';
import { ringer } from '@/platform/ringer';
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
  const isRing = sound === 'ring';
  if (isRing && RuzuCall.canRing) {
    RuzuCall.startRingtone();
    stop = RuzuCall.stopRingtone;
    return;
  }
  // Callers hear the ringback and busy tones even on a silenced phone.
  const how = { loops: sound !== 'busy', volume: isRing ? 1 : 0.5, whenSilent: !isRing };
  const silence = ringer.play(soundFile(sound)!, how);
  if (isRing) Vibration.vibrate(SHAKES, true);
  stop = () => {
    silence();
    if (isRing) Vibration.cancel();
  };
}
