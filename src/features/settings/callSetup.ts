/** The phone settings that calls need to ring while the app is closed. */
import { type PhoneStatus, RuzuCall } from '@/foundation/phone/companion';
import type { IconName } from '@/foundation/ui/icons/Icon';
import type { Dictionary } from '@/i18n/en';
import { hasAutostart } from './callSetupOffer';

export interface CallSetupItem {
  /** "unsure": the phone doesn't report this setting, only the user knows. Undefined: unknown, and counts as done. */
  state: 'allowed' | 'refused' | 'unsure' | undefined;
  icon: IconName;
  title: string;
  hint: string;
  /** Opens the phone's settings page for this item. */
  open: () => void;
  /** The phone doesn't report the result, so the app asks the user after they come back. */
  asks?: boolean;
}

const stateOf = (isGranted: boolean | undefined) =>
  isGranted === undefined ? undefined : isGranted ? 'allowed' : 'refused';

/** `autostartDone`: the user has confirmed that autostart is allowed. */
export function callSetup(status: PhoneStatus, autostartDone: boolean, t: Dictionary): CallSetupItem[] {
  const items: CallSetupItem[] = [
    {
      state: stateOf(status.notifications),
      icon: 'bell',
      title: t.setupNotifications,
      hint: t.setupNotificationsHint,
      open: () => RuzuCall.openNotificationSettings(),
    },
    {
      state: stateOf(status.fullScreen),
      icon: 'phone',
      title: t.fullScreenCalls,
      hint: t.setupFullScreenHint,
      open: () => RuzuCall.openFullScreenSettings(),
    },
  ];
  if (status.overlay !== undefined) {
    items.push({
      state: stateOf(status.overlay),
      icon: 'open',
      title: t.setupOverlay,
      hint: t.setupOverlayHint,
      open: () => RuzuCall.openOverlay(),
    });
  }
  items.push({
    state: stateOf(status.battery),
    icon: 'storage',
    title: t.batterySaver,
    hint: t.setupBatteryHint,
    open: () => RuzuCall.openBatterySettings(),
  });
  if (status.brand === 'xiaomi') {
    const open = () => RuzuCall.openOtherPermissions();
    items.push(
      {
        state: stateOf(status.lockScreen),
        icon: 'lock',
        title: t.setupLockScreen,
        hint: t.setupLockScreenHint,
        open,
      },
      { state: stateOf(status.popup), icon: 'open', title: t.setupPopup, hint: t.setupPopupHint, open },
    );
  }
  if (hasAutostart(status)) {
    items.push({
      state: autostartDone ? 'allowed' : 'unsure',
      icon: 'refresh',
      title: t.setupAutostart,
      hint: t.setupAutostartHint,
      open: () => RuzuCall.openAutostart(),
      asks: true,
    });
  }
  return items;
}

/** Whether everything is set up. Settings that the phone doesn't report count as done. */
export const isSetupComplete = (items: readonly CallSetupItem[]): boolean =>
  items.every(({ state }) => state !== 'refused' && state !== 'unsure');
