/**
 * Explains why the app needs a permission before the system asks. After a final refusal, offers the system settings.
 */
import type { Dictionary } from '@/i18n/en';
import { showAlert } from '../alerts';
import { logFailure } from '../errors';
import { openSettingsPage, type PermissionKind, permissionServices } from './permissionServices';

const TEXTS = {
  microphone: ['permWhyMicrophone', 'micDenied'],
  camera: ['permWhyCamera', 'cameraDenied'],
  photos: ['permWhyPhotos', 'photosDenied'],
  contacts: ['permWhyContacts', 'contactsDenied'],
  location: ['permWhyLocation', 'locationDenied'],
  notifications: ['permWhyNotifications', 'notificationsDenied'],
} as const satisfies Record<PermissionKind, readonly [why: keyof Dictionary, denied: keyof Dictionary]>;

/** Resolves to whether the permission is granted in the end. `quiet` shows none of the app's own dialogs. */
export async function ensurePermission(
  kind: PermissionKind,
  t: Dictionary,
  { quiet = false }: { quiet?: boolean } = {},
): Promise<boolean> {
  try {
    const service = await permissionServices[kind]();
    const { granted, canAskAgain } = await service.status();
    if (granted) return true;
    if (canAskAgain) {
      if (!quiet && !(await explain(kind, t))) return false;
      if ((await service.ask()).granted) return true;
    }
    if (!quiet) showWayToSettings(t[TEXTS[kind][1]], t);
  } catch (error) {
    // A phone without the service can't grant the permission.
    logFailure(`Asking for the permission "${kind}"`, error);
  }
  return false;
}

/** Whether the permission is granted. Does not ask the user. */
export async function hasPermission(kind: PermissionKind): Promise<boolean> {
  try {
    return (await (await permissionServices[kind]()).status()).granted;
  } catch {
    return false;
  }
}

export function openAppSettings(): void {
  openSettingsPage?.().catch(() => {});
}

function explain(kind: PermissionKind, t: Dictionary): Promise<boolean> {
  return new Promise((answer) => {
    showAlert(
      t.permWhyTitle,
      t[TEXTS[kind][0]],
      [
        { text: t.permNotNow, style: 'cancel', onPress: () => answer(false) },
        { text: t.continue, onPress: () => answer(true) },
      ],
      { cancelable: true, onDismiss: () => answer(false) },
    );
  });
}

/** `why`: what the permission is needed for. */
export function showWayToSettings(why: string, t: Dictionary): void {
  const cancel = { text: t.cancel, style: 'cancel' as const };
  if (!openSettingsPage) showAlert(t.permTitle, `${why}\n\n${t.permHowToInBrowser}`, [cancel]);
  else {
    const open = { text: t.contactsOpenSettings, onPress: openAppSettings };
    showAlert(t.permTitle, `${why}\n\n${t.permHowTo}`, [cancel, open]);
  }
}
