/**
 * Ends the sign-in of this device. Every area that holds something of the account fills its step of the list; the account
 * is gone from the device at the end whatever failed on the way, also without a network.
 */
import { setActiveUid } from '@/foundation/account';
import { forgetSession, supabase } from '@/foundation/backend';
import { RuzuCall } from '@/foundation/companion';
import { warnOf, withTimeout } from '@/foundation/errors';
import { setPinDue } from './pinDue';
import { cachedProfile, noteSessionEnding, remember, session, setAccount } from './sessionState';

/** In the order in which they run; the steps of one line run side by side. */
const ORDER = [
  ['liveLocation'],
  /** Ends the account's live locations on the backend. */
  ['liveShares'],
  ['keys'],
  /** Keys that only a browser must not keep. */
  ['webSecrets'],
  ['stickerKeys'],
  ['nativeKeys'],
  ['push', 'presence'],
  ['outbox'],
  ['stars'],
  ['statusPrivacy'],
  ['drafts'],
  ['chatCaches', 'actionQueue', 'reminders'],
  ['linkedComputer'],
  ['contacts'],
  ['searchIndex'],
  ['unlockedMedia'],
] as const;
export type SignOutStep = (typeof ORDER)[number][number];

/**
 * Left out when the session was ended from elsewhere: nobody may speak for the account any more, and what its owner wrote
 * here without sending it stays for them.
 */
const ONLY_WHEN_ASKED = new Set<SignOutStep>([
  'liveShares',
  'push',
  'presence',
  'stars',
  'statusPrivacy',
  'drafts',
  'actionQueue',
  'reminders',
]);

/** A hanging step must not keep the person signed in. */
const LIMIT = 10_000;

type Step = (uid: string | null) => unknown;
const steps = new Map<SignOutStep, Step>();

export const onSignOut = {
  /** `step` gets the id of the account that leaves, if there is one. It may fail or hang without harm to the others. */
  add(name: SignOutStep, step: Step): void {
    steps.set(name, step);
  },
};

onSignOut.add('liveLocation', () => RuzuCall.stopLiveLocation(null));
onSignOut.add('nativeKeys', () => RuzuCall.clearE2EKeys());

async function runStep(name: SignOutStep, uid: string | null) {
  try {
    await withTimeout(Promise.resolve(steps.get(name)?.(uid)), LIMIT);
  } catch (error) {
    warnOf(`Signing out, step "${name}",`, error);
  }
}

async function runSteps(uid: string | null, asked: boolean) {
  for (const line of ORDER) {
    await Promise.all(line.filter((name) => asked || !ONLY_WHEN_ASKED.has(name)).map((name) => runStep(name, uid)));
  }
}

let running: Promise<void> | undefined;
export const isSigningOut = () => running !== undefined;

/** A second call joins the first. */
export function signOut(): Promise<void> {
  running ??= Promise.resolve()
    .then(leave)
    .finally(() => {
      running = undefined;
    });
  return running;
}

async function leave() {
  noteSessionEnding();
  const uid = session.get().accountId;
  setActiveUid(null);
  await runSteps(uid, true);
  await endLogin().catch((error) => warnOf('Ending the session', error));
  session.change({ pendingPhone: null });
  setAccount(null);
  remember(null);
  // Not sooner: until here the chats could still be opened.
  setPinDue(false);
}

async function endLogin() {
  try {
    const { data } = await withTimeout(supabase.auth.getSession(), LIMIT);
    if (data.session) await withTimeout(supabase.auth.admin.signOut(data.session.access_token, 'global'), LIMIT);
  } catch {
    // Without a network the sessions of other devices live on; this one ends all the same.
  }
  await forgetSession();
}

/**
 * The session is over without this device having asked: logged out from another one, moved to a new phone, or refused.
 * Takes the account's secrets off the device. Makes no call to the backend, since the client waits for this.
 */
export async function sessionLost(): Promise<void> {
  if (running) return;
  noteSessionEnding();
  const { accountId } = session.get();
  setAccount(null);
  setPinDue(false);
  const uid = accountId ?? (await cachedProfile())?.id ?? null;
  remember(null);
  if (uid) await runSteps(uid, false);
}
