import type { PermissionKind, PermissionService } from './permissionServices';

/** What the user has allowed since the page was loaded. Some browsers go on reporting "prompt" after that. */
const allowed = new Set<string>();

/** A browser asks for a permission only when the page uses the feature, so `use` does that and closes it again. */
function service(name: string, use: () => Promise<unknown>): PermissionService {
  return {
    async status() {
      // Some browsers can't report some permissions. There only trying tells.
      const state = await navigator.permissions.query({ name: name as PermissionName }).then(
        (answer) => answer.state,
        () => 'prompt',
      );
      const isOpen = state === 'prompt';
      return { granted: state === 'granted' || (isOpen && allowed.has(name)), canAskAgain: isOpen };
    },
    ask: () =>
      use().then(
        () => {
          allowed.add(name);
          return { granted: true };
        },
        () => ({ granted: false }),
      ),
  };
}

async function openAndClose(constraints: MediaStreamConstraints) {
  const stream = await navigator.mediaDevices.getUserMedia(constraints);
  for (const track of stream.getTracks()) track.stop();
}

/**
 * Browsers refuse to ask about notifications unless the user has just tapped, and some of them then refuse for good.
 */
async function nextTap() {
  if (navigator.userActivation?.isActive) return;
  await new Promise((tapped) => window.addEventListener('click', tapped, { once: true, capture: true }));
}

/** Pages see only what the user selects, so there is no permission to ask for. */
const alwaysGranted: PermissionService = {
  status: async () => ({ granted: true, canAskAgain: false }),
  ask: async () => ({ granted: true }),
};

export const permissionServices: Record<PermissionKind, () => Promise<PermissionService>> = {
  microphone: async () => service('microphone', () => openAndClose({ audio: true })),
  camera: async () => service('camera', () => openAndClose({ video: true })),
  photos: async () => alwaysGranted,
  contacts: async () => alwaysGranted,
  location: async () =>
    service('geolocation', () => new Promise((yes, no) => navigator.geolocation.getCurrentPosition(yes, no))),
  notifications: async () =>
    service('notifications', async () => {
      await nextTap();
      if ((await Notification.requestPermission()) !== 'granted') throw new Error('refused');
    }),
};

export const openSettingsPage: (() => Promise<void>) | null = null;
