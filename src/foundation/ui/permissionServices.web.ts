import type { PermissionKind, PermissionService } from './permissionServices';

/** A browser asks when the thing itself is used; what was opened only for the question is closed again. */
function service(name: string, use: () => Promise<unknown>): PermissionService {
  return {
    async status() {
      // Some browsers do not tell about some permissions; then only trying shows.
      const state = await navigator.permissions.query({ name: name as PermissionName }).then(
        (answer) => answer.state,
        () => 'prompt',
      );
      return { granted: state === 'granted', canAskAgain: state === 'prompt' };
    },
    ask: () =>
      use().then(
        () => ({ granted: true }),
        () => ({ granted: false }),
      ),
  };
}

async function openAndClose(constraints: MediaStreamConstraints) {
  const stream = await navigator.mediaDevices.getUserMedia(constraints);
  for (const track of stream.getTracks()) track.stop();
}

/** Browsers refuse a question for notifications that does not follow a tap, some of them for good. */
async function nextTap() {
  if (navigator.userActivation?.isActive) return;
  await new Promise((tapped) => window.addEventListener('click', tapped, { once: true, capture: true }));
}

/** Pages see only what the user hands them, so there is nothing to ask. */
const open: PermissionService = {
  status: async () => ({ granted: true, canAskAgain: false }),
  ask: async () => ({ granted: true }),
};

export const permissionServices: Record<PermissionKind, () => Promise<PermissionService>> = {
  microphone: async () => service('microphone', () => openAndClose({ audio: true })),
  camera: async () => service('camera', () => openAndClose({ video: true })),
  photos: async () => open,
  contacts: async () => open,
  location: async () =>
    service('geolocation', () => new Promise((yes, no) => navigator.geolocation.getCurrentPosition(yes, no))),
  notifications: async () =>
    service('notifications', async () => {
      await nextTap();
      if ((await Notification.requestPermission()) !== 'granted') throw new Error('refused');
    }),
};

export const openSettingsPage: (() => Promise<void>) | null = null;
