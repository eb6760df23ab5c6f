/** What the phone allows the app to do, and the settings pages where the user can change it. */
import { applicationId } from 'expo-application';
import { device } from '@/platform/device';
import type { Operations, PhoneStatus } from '../operations';
import { notifier } from './notifier';

/** Manufacturers sell phones under several brands, which have the same settings. */
const MAKERS: Record<string, string> = {
  redmi: 'xiaomi',
  poco: 'xiaomi',
  tecno: 'transsion',
  infinix: 'transsion',
  itel: 'transsion',
  realme: 'oppo',
  oneplus: 'oppo',
  iqoo: 'vivo',
  honor: 'huawei',
};

/** Also accepts the manufacturer's full name, such as "TECNO MOBILE LIMITED". */
function brandOf(maker: string): string {
  const [name = ''] = maker.trim().toLowerCase().split(/\s/);
  return MAKERS[name] ?? name;
}

/** The phone reports its status asynchronously, so synchronous callers get the previous one. */
let known: PhoneStatus | null = null;

export async function readPhoneStatus(): Promise<PhoneStatus> {
  const [{ authorizationStatus, android }, isSavingBattery] = await Promise.all([
    notifier().getNotificationSettings(),
    notifier().isBatteryOptimizationEnabled(),
  ]);
  const status: PhoneStatus = {
    notifications: authorizationStatus === 1,
    fullScreen: android.fullScreenIntent === 1,
    battery: !isSavingBattery,
    brand: brandOf(device.maker),
  };
  known = status;
  return status;
}

async function openPage(action: string, extra?: Record<string, string>): Promise<void> {
  const { startActivityAsync } = require('expo-intent-launcher') as typeof import('expo-intent-launcher');
  await startActivityAsync(action, extra ? { extra } : { data: `package:${applicationId}` });
}

/** This page exists on every phone and leads to the others. */
const openAppPage = () => openPage('android.settings.APPLICATION_DETAILS_SETTINGS');

export const phoneSettings: Partial<Operations> = {
  phoneStatus() {
    readPhoneStatus().catch(() => {});
    return known;
  },
  canUseFullScreen: () => known?.fullScreen ?? true,
  isIgnoringBatteryOptimizations: () => known?.battery ?? true,
  openNotificationSettings: () => notifier().openNotificationSettings(),
  // Older phones lack this page, because they don't need the permission.
  openFullScreenSettings: () =>
    openPage('android.settings.MANAGE_APP_USE_FULL_SCREEN_INTENT').catch(() => notifier().openNotificationSettings()),
  openBatterySettings: () => notifier().openBatteryOptimizationSettings(),
  async openAutostart() {
    const { activity } = await notifier().getPowerManagerInfo();
    await (activity ? notifier().openPowerManagerSettings() : openAppPage());
  },
  openOtherPermissions: () =>
    openPage('miui.intent.action.APP_PERM_EDITOR', { extra_pkgname: String(applicationId) }).catch(openAppPage),
};
