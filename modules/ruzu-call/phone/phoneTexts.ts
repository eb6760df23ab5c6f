import { createListeners } from '@/foundation/stores/listeners';

/** The texts of notifications that the module creates itself. The app provides them in its language. */
export interface PhoneTexts {
  hangUp: string;
  testRinging: string;
  liveLocation: string;
  liveUntil(time: number): string;
}

let texts: PhoneTexts = {
  hangUp: 'Hang up',
  testRinging: 'Test ringing',
  liveLocation: 'Live location',
  liveUntil: () => '',
};
const changes = createListeners();

export const phoneTexts = (): PhoneTexts => texts;
export const onPhoneTexts = changes.add;
export function setPhoneTexts(next: PhoneTexts): void {
  texts = next;
  changes.emit();
}
