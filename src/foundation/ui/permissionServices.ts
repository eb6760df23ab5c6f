/** The system's permission dialogs. Each service loads when its permission is first needed. */
import { Linking } from 'react-native';

export type PermissionKind = 'microphone' | 'camera' | 'photos' | 'contacts' | 'location' | 'notifications';

export interface PermissionService {
  /** Does not ask the user. */
  status(): Promise<{ granted: boolean; canAskAgain: boolean }>;
  ask(): Promise<{ granted: boolean }>;
}

export const permissionServices: Record<PermissionKind, () => Promise<PermissionService>> = {
  async microphone() {
    const audio = await import('expo-audio');
    return { status: audio.getRecordingPermissionsAsync, ask: audio.requestRecordingPermissionsAsync };
  },
  async camera() {
    const { Camera } = await import('expo-camera');
    return { status: Camera.getCameraPermissionsAsync, ask: Camera.requestCameraPermissionsAsync };
  },
  /** Needs no permission: the system's own picker gives the app only what the user selects. */
  async photos() {
    const isGranted = async () => ({ granted: true, canAskAgain: false });
    return { status: isGranted, ask: isGranted };
  },
  async contacts() {
    const contacts = await import('expo-contacts');
    return { status: contacts.getPermissionsAsync, ask: contacts.requestPermissionsAsync };
  },
  async location() {
    const location = await import('expo-location');
    return { status: location.getForegroundPermissionsAsync, ask: location.requestForegroundPermissionsAsync };
  },
  async notifications() {
    const notifications = await import('expo-notifications');
    return { status: notifications.getPermissionsAsync, ask: () => notifications.requestPermissionsAsync() };
  },
};

/** Null where the app can't open its page in the system settings. */
export const openSettingsPage: (() => Promise<void>) | null = () => Linking.openSettings();
