/** Leads a new phone once to the screen that makes calls ring, if there is anything to allow. */
import { router } from 'expo-router';
import { type PhoneStatus, RuzuCall } from '@/foundation/phone/companion';
import { readPref, writePref } from '@/foundation/stores/prefs';
import { pinPassed } from '@/session/pinPassed';

const SHOWN = 'callSetupShown2';

/** These close apps in the background unless the user allows otherwise, and do not tell whether they do. */
const AUTOSTART_MAKERS = ['xiaomi', 'transsion', 'oppo', 'vivo', 'huawei'];

export const hasAutostart = ({ brand }: PhoneStatus): boolean => AUTOSTART_MAKERS.includes(brand);

export function needsCallSetup(status: PhoneStatus): boolean {
  const { notifications, fullScreen, overlay, battery, lockScreen, popup } = status;
  const isAllowed =
    notifications && fullScreen && overlay !== false && battery && lockScreen !== false && popup !== false;
  return !isAllowed || hasAutostart(status);
}

/** The phone answers the first question only after a while. */
const ANSWER_MS = 1500;

/** A step of the account's start, which must not wait for it. On a new phone the PIN is asked for just then. */
export function offerCallSetup(uid: string): void {
  if (!RuzuCall.canRing || readPref(SHOWN, '') === '1') return;
  RuzuCall.phoneStatus();
  setTimeout(async () => {
    if (!(await pinPassed(uid))) return;
    const status = RuzuCall.phoneStatus();
    if (!status) return;
    writePref(SHOWN, '1');
    if (needsCallSetup(status)) router.push({ pathname: '/settings/calls', params: { first: '1' } });
  }, ANSWER_MS);
}
