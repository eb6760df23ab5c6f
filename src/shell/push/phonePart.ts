/** The functions for notifications that only phones have. `entry.ts` sets them, and browsers have none. */
import type { NoticeTap } from '@/platform/types';
import type { PhoneTexts } from '../../../modules/ruzu-call/phone/phoneTexts';

interface PhonePart {
  /** Resolves once this phone can show its own notifications, and rejects if it can't. */
  getReady(): Promise<void>;
  /** For an app with screens: emits taps, including those that opened the app. Returns a function that unsubscribes. */
  follow(onTap: (tap: NoticeTap) => void): () => void;
  setTexts(texts: PhoneTexts): void;
}

export const phonePart: { current?: PhonePart } = {};
