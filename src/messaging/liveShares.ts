/**
 * The user's live locations, from the message that announces one to its end. The phone may write positions only once the backend
 * has the message, so each share is kept until then, and until `live_start` was answered.
 */
import { serverNow, supabase } from '@/foundation/backend/backend';
import { errorText } from '@/foundation/errors';
import { RuzuCall } from '@/foundation/phone/companion';
import { activeUid, onActiveUid } from '@/foundation/stores/account';
import { readPref, writePref } from '@/foundation/stores/prefs';
import { onSignOut } from '@/foundation/stores/signOutSteps';
import { toHex, utf8 } from '@/foundation/text/bytes';
import { randomBytes } from '@/foundation/text/random';
import { newFileKey } from '@/keys/lockedFile';
import { crypt } from '@/platform/crypto';
import { liveStart, liveStop, loadMessagesByIds } from './messageService';
import { isQueued, onOutbox, onOutboxDropped } from './outbox/outbox';

export interface LiveShare {
  /** Opens the positions; travels in the locked message. */
  key: string;
  /** With it this phone proves itself when it writes; the backend knows only its hash. */
  token: string;
  /** How long it was to last. */
  secs: number;
  /** Its end in ms by this device's clock. */
  until: number;
}

interface PendingShare extends LiveShare {
  uid: string;
  title: string;
  /** It must not begin. The backend takes that in only once it has the message. */
  stopped?: true;
}

const PREF = 'liveStarts';
const RETRY_MS = 15_000;
const LONGEST_SECS = 28_800;

let pending: Record<string, PendingShare> | undefined;
const retries = new Map<string, ReturnType<typeof setTimeout>>();
const starting = new Set<string>();

function all(): Record<string, PendingShare> {
  if (!pending) {
    try {
      const stored: unknown = JSON.parse(readPref(PREF, '') || '{}');
      pending = typeof stored === 'object' && stored && !Array.isArray(stored) ? { ...stored } : {};
    } catch {
      pending = {};
    }
  }
  return pending;
}

const save = () => writePref(PREF, Object.keys(all()).length ? JSON.stringify(all()) : '');

function forget(id: string): void {
  clearTimeout(retries.get(id));
  retries.delete(id);
  if (!all()[id]) return;
  delete all()[id];
  save();
}

export const newLiveShare = (secs: number, now: number): LiveShare => ({
  key: newFileKey(),
  token: toHex(randomBytes(24)),
  secs,
  until: now + secs * 1000,
});

/** To be called before the message is handed to the outbox, which may send it at once. `title` names the chat. */
export function whenSentStartLive(messageId: string, share: LiveShare, title: string): void {
  const uid = activeUid();
  if (!uid) return;
  all()[messageId] = { ...share, uid, title };
  save();
}

async function start(id: string): Promise<void> {
  const share = all()[id];
  if (!share || share.uid !== activeUid() || retries.has(id) || starting.has(id)) return;
  if (share.stopped) return end(id);
  const secs = Math.floor(Math.min(share.secs, (share.until - Date.now()) / 1000));
  if (secs <= 0) return forget(id);
  starting.add(id);
  try {
    await liveStart(id, toHex(await crypt.sha256(utf8(share.token))), secs);
  } catch (error) {
    if (errorText(error).includes('no such message')) forget(id);
    else retryLater(id);
    return;
  } finally {
    starting.delete(id);
  }
  // Stopped, or signed out, while the backend began it. The token ends it whoever is signed in now.
  if (all()[id] !== share || share.uid !== activeUid()) return void liveStop(id, share.token).catch(() => {});
  forget(id);
  RuzuCall.startLiveLocation(id, share.token, share.key, Date.now() + secs * 1000, share.title);
}

function retryLater(id: string): void {
  clearTimeout(retries.get(id));
  const retry = () => {
    retries.delete(id);
    start(id);
  };
  if (all()[id]) retries.set(id, setTimeout(retry, RETRY_MS));
}

async function end(id: string): Promise<void> {
  try {
    await liveStop(id);
    forget(id);
  } catch {
    if (all()[id]!.until > Date.now()) retryLater(id);
    else forget(id);
  }
}

/** Whatever state it is in, and also without a network: it never starts later, and the others learn that it is over. */
export async function stopLive(messageId: string): Promise<void> {
  RuzuCall.stopLiveLocation(messageId);
  const uid = activeUid();
  if (!uid) return;
  const held = all()[messageId] ?? { ...newLiveShare(LONGEST_SECS, Date.now()), uid, title: '' };
  clearTimeout(retries.get(messageId));
  retries.delete(messageId);
  all()[messageId] = { ...held, stopped: true };
  save();
  if (!(await isQueued(messageId))) await end(messageId);
}

/** Goes on with what the last run of the app could not start. */
export async function resumeLiveStarts(): Promise<void> {
  const now = Date.now();
  for (const [id, { uid, until, stopped }] of Object.entries(all())) {
    if (uid !== activeUid()) continue;
    if (until <= now && !stopped) forget(id);
    // Its sending starts it.
    else if (!(await isQueued(id))) {
      if (stopped) {
        await end(id);
        continue;
      }
      const found = await loadMessagesByIds([id]).catch(() => null);
      if (!found) continue;
      if (found[0] && found[0].kind !== 'deleted' && !found[0].deleted_at) await start(id);
      else forget(id);
    }
  }
}

onOutbox(({ id, pending: isPending, failed }) => {
  if (!isPending && !failed) start(id);
});
onOutboxDropped(forget);
onActiveUid((uid) => {
  for (const [id, share] of Object.entries(all())) if (share.uid !== uid) forget(id);
});

/** Those that other devices of the account began, too. */
onSignOut.add('liveShares', async (uid) => {
  if (!uid) return;
  const { data } = await supabase
    .from('live_locations')
    .select('message_id')
    .eq('user_id', uid)
    .eq('stopped', false)
    .gt('until', new Date(serverNow()).toISOString())
    .throwOnError();
  await Promise.allSettled(data.map(({ message_id }) => liveStop(message_id)));
});
