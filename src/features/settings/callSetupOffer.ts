/** Leads a new phone once to the screen that makes calls ring, if there is anything to allow. */
import { router } from 'expo-router';
import { type PhoneStatus, RuzuCall } from '@/foundation/phone/companion';
import { readPref, writePref } from '@/foundation/stores/prefs';
import { pinDue } from '@/session/pinDue';

const SHOWN = 'callSetupShown2';

/** These close apps in the background unless the user allows otherwise, and do not tell whether they do. */
const AUTOSTART_MAKERS = ['xiaomi', 'transsion', 'oppo', 'vivo', 'huawei'];

export const hasAutostart = ({ brand }: PhoneStatus): boolean => AUTOSTART_MAKERS.includes(brand);

export function needsCallSetup(status: PhoneStatus): boolean {
  const { notifications, fullScreen, overlay, battery, lockScreen, popup } = status;
  const isAllowed = notifications && fullScreen && overlay && battery && lockScreen !== false && popup !== false;
  return !isAllowed || hasAutostart(status);
}

export function offerCallSetup(): void {
  // After the PIN the account starts once more.
  if (!RuzuCall.canRing || pinDue() || readPref(SHOWN, '') === '1') return;
  const status = RuzuCall.phoneStatus();
  writePref(SHOWN, '1');
  if (status && needsCallSetup(status)) router.push({ pathname: '/settings/calls', params: { first: '1' } });
}
