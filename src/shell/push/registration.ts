/** Tells the backend where notifications for the account are to be sent, and takes that back when it leaves. */

import { callProcedure } from '@/foundation/backend/procedure';
import { PUSH_PROJECT } from '@/foundation/backend/settings';
import { logFailure, withTimeout } from '@/foundation/errors';
import { RuzuCall } from '@/foundation/phone/companion';
import { activeUid } from '@/foundation/stores/account';
import { onSignOut } from '@/foundation/stores/signOutSteps';
import { ensurePermission } from '@/foundation/ui/permissions';
import { SOUNDS, soundLabel } from '@/foundation/ui/sounds';
import { appLanguage, stringsFor } from '@/i18n/engine';
import { keyValue } from '@/platform/keyValue';
import { notifications } from '@/platform/notifications';
import { pinPassed } from '@/session/pinPassed';
import { phonePart } from './phonePart';

/** What was registered last: another account, a new token or other abilities of the phone need a new registration. */
export interface PushRegistration {
  device: string;
  uid: string;
  at: number;
  caps: string;
}

export const REG_KEY = 'ruzuvavi.pushReg';
/** Kept until the backend has taken back the registration, so that it can be taken back later. */
export const TOKEN_KEY = 'ruzuvavi.pushToken';

const GOOD_FOR_MS = 604_800_000;
const UNREGISTER_MS = 8000;

async function setChannels(): Promise<void> {
  const t = stringsFor(await appLanguage().catch(() => 'en'));
  await notifications.setChannels([
    { id: 'messages', name: t.tabChats },
    ...SOUNDS.map((sound) => ({
      id: `msg_${sound}`,
      name: `${t.tabChats} (${soundLabel(sound, t)})`,
      sound: `ruzu_${sound}.wav`,
    })),
    { id: 'calls', name: t.tabCalls, sound: 'ruzu_ring.wav', isCall: true },
  ]);
}

async function isFresh(wanted: Omit<PushRegistration, 'at'>): Promise<boolean> {
  try {
    const [marker, token] = await Promise.all([keyValue.getItem(REG_KEY), keyValue.getItem(TOKEN_KEY)]);
    const { device, uid, at, caps }: PushRegistration = JSON.parse(marker ?? '{}');
    const isSame = device === wanted.device && uid === wanted.uid && caps === wanted.caps;
    return !!token && isSame && Date.now() - at < GOOD_FOR_MS;
  } catch {
    return false;
  }
}

async function runRegistration(uid: string, forced: boolean): Promise<void> {
  const isOver = () => activeUid() !== uid;
  // First: newer phones ask for the permission only when there is a channel.
  await setChannels().catch((error) => logFailure('Naming the notification channels', error));
  const isAllowed = await ensurePermission('notifications', stringsFor('en'), { quiet: true });
  if (!isAllowed || !notifications.isReachable) return;

  // Whoever can't make notifications is sent ready ones.
  await phonePart.current?.getReady().catch((error) => logFailure('Preparing for pushes', error));
  const caps = RuzuCall.pushCaps();
  const device = await notifications.deviceToken();
  const registration = { device, uid, caps: caps.join(',') };
  if (!forced && device && (await isFresh(registration))) return;

  if (!(await pinPassed(uid))) return;
  const token = await notifications.serviceToken(PUSH_PROJECT);
  if (isOver()) return;
  // Before the backend knows it: whoever signs out now must be able to take it back.
  await keyValue.setItem(TOKEN_KEY, token);
  if (isOver()) return;
  await callProcedure('register_push_token', { push_token: token, caps });
  if (device && !isOver()) {
    await keyValue.setItem(REG_KEY, JSON.stringify({ ...registration, at: Date.now() } satisfies PushRegistration));
  }
}

/** Registrations run one after the other, so that the latest decides what is stored. */
let last: Promise<void> = Promise.resolve();

/** Never rejects; what failed is tried at the next start. */
export function registerPush(uid: string, forced = false): Promise<void> {
  last = last
    .then(() => runRegistration(uid, forced))
    .catch((error) => logFailure('Registering for notifications', error));
  return last;
}

/** After the permission was given in the settings. */
export async function retryPushRegistration(): Promise<void> {
  const uid = activeUid();
  if (uid) await registerPush(uid, true);
}

export async function unregisterPush(limit = UNREGISTER_MS): Promise<void> {
  if (!notifications.isReachable) return;
  const takeBack = async () => {
    // One that is on its way would come after it.
    await last;
    const token = await keyValue.getItem(TOKEN_KEY).catch(() => null);
    if (token) await callProcedure('unregister_push_token', { push_token: token });
  };
  const isDone = await withTimeout(takeBack(), limit).then(
    () => true,
    () => false,
  );
  await keyValue.multiRemove(isDone ? [REG_KEY, TOKEN_KEY] : [REG_KEY]).catch(() => {});
}

/** Nothing of the account stays on the screen or the lock screen. */
async function dismissAll(): Promise<void> {
  for (const { id } of await notifications.shown()) await notifications.dismiss(id);
}

onSignOut.add('push', () => unregisterPush());
// Also when the session was ended from elsewhere: the backend dropped the registration with it.
onSignOut.add('notifications', () => Promise.allSettled([keyValue.removeItem(REG_KEY), dismissAll()]));
