/** The app's own sounds: four to choose from for notifications, three for calls. */
import { createAudioPlayer } from 'expo-audio';
import type { Dictionary } from '@/i18n/en';
import { endPlayer } from '../phone/endPlayer';

const files = {
  chime: require('../../../assets/sounds/ruzu_chime.wav'),
  drum: require('../../../assets/sounds/ruzu_drum.wav'),
  pop: require('../../../assets/sounds/ruzu_pop.wav'),
  bell: require('../../../assets/sounds/ruzu_bell.wav'),
  ring: require('../../../assets/sounds/ruzu_ring.wav'),
  ringback: require('../../../assets/sounds/ruzu_ringback.wav'),
  busy: require('../../../assets/sounds/ruzu_busy.wav'),
};

/** The sounds for notifications, in the order of the menus. */
export const SOUNDS = ['chime', 'drum', 'pop', 'bell'] as const;

const PREVIEW_MS = 2500;

export function soundFile(name: string): number | undefined {
  return Object.hasOwn(files, name) ? files[name as keyof typeof files] : undefined;
}

export function soundLabel(name: string, t: Dictionary): string {
  switch (name) {
    case 'chime':
      return t.soundChime;
    case 'drum':
      return t.soundDrum;
    case 'pop':
      return t.soundPop;
    case 'bell':
      return t.soundBell;
    default:
      return t.soundDefault;
  }
}

/** Plays a sound once. Ignores one that can't be played. */
export function previewSound(name: string): void {
  const file = soundFile(name);
  if (file === undefined) return;
  try {
    const player = createAudioPlayer(file);
    player.play();
    setTimeout(() => endPlayer(player), PREVIEW_MS);
  } catch {}
}
