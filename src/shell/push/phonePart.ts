/** What the phone does beside the screens. `entry.ts` puts it here; a browser has nothing of it. */
import type { NoticeTap } from '@/platform/types';
import type { PhoneTexts } from '../../../modules/ruzu-call/phone/phoneTexts';

interface PhonePart {
  /** Ends when this phone can make notifications of its own. Rejects when it can't. */
  getReady(): Promise<void>;
  /** For an app with screens: taps go to the listener, those that opened the app included. Returns the way to stop. */
  follow(onTap: (tap: NoticeTap) => void): () => void;
  setTexts(texts: PhoneTexts): void;
}

export const phonePart: { current?: PhonePart } = {};
