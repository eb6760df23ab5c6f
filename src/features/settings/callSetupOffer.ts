/** Opens the call set-up once on a new phone, if a permission is missing. */
import { router } from 'expo-router';
import { inCall } from '@/features/calls';
import { type PhoneStatus, RuzuCall } from '@/foundation/phone/companion';
import { readPref, writePref } from '@/foundation/stores/prefs';
import { waitForPinCheck } from '@/session/waitForPinCheck';

const SHOWN = 'callSetupShown2';

/**
 * Phones of these makers kill background apps unless the user allows autostart, and have no API to check the setting.
 */
const AUTOSTART_MAKERS = ['xiaomi', 'transsion', 'oppo', 'vivo', 'huawei'];

export const hasAutostart = ({ brand }: PhoneStatus): boolean => AUTOSTART_MAKERS.includes(brand);

export function needsCallSetup(status: PhoneStatus): boolean {
  const { notifications, fullScreen, overlay, battery, lockScreen, popup } = status;
  const isAllowed =
    notifications && fullScreen && overlay !== false && battery && lockScreen !== false && popup !== false;
  return !isAllowed || hasAutostart(status);
}

/** The phone needs about this long to answer the first status request. */
const FIRST_STATUS_MS = 1500;

/**
 * Start-up step that runs in the background, so that the start doesn't wait. Waits for the PIN check on a new phone.
 */
export function offerCallSetup(uid: string): void {
  if (!RuzuCall.canRing || readPref(SHOWN, '') === '1') return;
  RuzuCall.phoneStatus();
  setTimeout(async () => {
    if (!(await waitForPinCheck(uid))) return;
    // The page would cover the call. The next start offers it again.
    if (inCall()) return;
    const status = RuzuCall.phoneStatus();
    if (!status) return;
    writePref(SHOWN, '1');
    if (needsCallSetup(status)) router.push({ pathname: '/settings/calls', params: { first: '1' } });
  }, FIRST_STATUS_MS);
}
