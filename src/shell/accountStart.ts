/**
 * Background work for an account, at the app's start and after a sign-in.
 * Screens never wait for it: they show cached data.
 */

import { logFailure } from '@/foundation/errors';
import { takeLink } from '@/foundation/links/deferredLink';
import type { Path } from '@/foundation/links/path';
import { activeUid } from '@/foundation/stores/account';
import { onNetworkBack } from '@/foundation/timing/networkBack';
import { setupKeys } from '@/keys/keyRing';
import { cleanMediaTrash } from '@/media/mediaTrash';
import { startActionQueue } from '@/messaging/actionQueue';
import { pruneMsgCaches } from '@/messaging/cache/cachePruning';
import { hasPin } from '@/messaging/chatService';
import { refreshWithKeys } from '@/messaging/list/chatList';
import { onOwnChange } from '@/messaging/live/chatsFeed';
import { sendOutdated } from '@/messaging/messageService';
import { startOutbox } from '@/messaging/outbox/outbox';
import { loadStars } from '@/messaging/stars';
import { noteNoPin, pinPassedAt, setPinDue } from '@/session/pinDue';
import { waitForPinCheck } from '@/session/waitForPinCheck';
import { sendPendingReplies } from './push/notificationReplies';
import { onAccountReady, onAccountStart, onOfferRestore } from './slots';

const LINK_AFTER_MS = 1200;
const STARS_AFTER_MS = 4000;
const TRASH_AFTER_MS = 5000;
const PIN_VALID_MS = 604_800_000;
const PIN_PAUSES_MS = [3000, 6000, 9000, 12_000] as const;

const pause = (ms: number) => new Promise((resolve) => setTimeout(resolve, ms));

/** Ends early when the network has come back. */
const pauseOffline = (ms: number) =>
  new Promise<void>((resolve) => {
    const end = () => {
      clearTimeout(timer);
      stop();
      resolve();
    };
    const timer = setTimeout(end, ms);
    const stop = onNetworkBack(end);
  });

/**
 * Undefined if it can't be found out now. A device that has never passed the check shows nothing until then, so it goes
 * on asking.
 */
async function findPin(uid: string): Promise<boolean | undefined> {
  for (let tries = 0; activeUid() === uid; tries++) {
    const ms = PIN_PAUSES_MS[tries] ?? (pinPassedAt(uid) ? undefined : PIN_PAUSES_MS[3]);
    if (ms === undefined) return undefined;
    try {
      return await hasPin();
    } catch {
      await pauseOffline(ms);
    }
  }
}

/** Asks for the two-step PIN once a week, if the user has one. */
async function askForPinWeekly(uid: string): Promise<void> {
  if (!(Date.now() - pinPassedAt(uid) > PIN_VALID_MS)) return;
  const found = await findPin(uid);
  if (activeUid() !== uid) return;
  if (found) setPinDue(true);
  else if (found === false) noteNoPin(uid);
}

const sendPlanned = () => sendOutdated().catch((error) => logFailure('Sending planned messages', error));
// The backend reports at once that it could not send one.
onOwnChange((what) => what === 'planned' && sendPlanned());

async function openWaitingLink(uid: string, open: (path: Path) => void): Promise<void> {
  const link = takeLink();
  if (!link) return;
  // Going back from the link's screen leads to the chats, which must be open first.
  await pause(LINK_AFTER_MS);
  if (await waitForPinCheck(uid)) open(link);
}

/** The screen on which the user has to restore old data or keys before the app can go on. */
async function findRestoreScreen(uid: string): Promise<Path | undefined> {
  let place: Path | undefined;
  await onOfferRestore.run(uid, (path) => {
    place ??= path;
  });
  return place ?? ((await setupKeys(uid)) === 'restore' ? '/restore-keys' : undefined);
}

/**
 * `open` goes to a link that was opened earlier. Resolves to the screen on which the user can restore old data, if
 * there are any. Call this again once the user has left that screen.
 */
export async function startAccount(uid: string, open: (path: Path) => void): Promise<Path | undefined> {
  startOutbox();
  openWaitingLink(uid, open);
  const pinKnown = askForPinWeekly(uid).catch((error) => logFailure('Looking for a PIN', error));
  setTimeout(() => {
    if (activeUid() !== uid) return;
    loadStars(uid);
    sendPlanned();
  }, STARS_AFTER_MS);
  pruneMsgCaches(uid);
  onAccountStart.run(uid);

  const restore = await findRestoreScreen(uid);
  if (restore) {
    await pinKnown;
    return (await waitForPinCheck(uid)) ? restore : undefined;
  }
  if (activeUid() !== uid) return;
  startOutbox();
  startActionQueue();
  // Decrypts the last messages that were loaded before the keys. A list that is already decrypted stays unchanged.
  refreshWithKeys();
  sendPendingReplies().catch((error) => logFailure('Sending the replies to notifications', error));
  setTimeout(() => activeUid() === uid && cleanMediaTrash(), TRASH_AFTER_MS);
  onAccountReady.run(uid);
}
