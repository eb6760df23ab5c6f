import { createListeners } from '@/foundation/stores/listeners';

/** What stands on notifications that the module makes by itself. The app hands it over in its language. */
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
