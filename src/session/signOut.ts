/**
 * Ends the sign-in of this device. Every area that holds something of the account fills its step of the list; the account
 * is gone from the device at the end whatever failed on the way, also without a network.
 */

import { forgetSession, supabase } from '@/foundation/backend/backend';
import { logFailure, withTimeout } from '@/foundation/errors';
import { RuzuCall } from '@/foundation/phone/companion';
import { setActiveUid } from '@/foundation/stores/account';
import { readPref, removePref, writePref } from '@/foundation/stores/prefs';
import { onSignOut, SIGN_OUT_ORDER, type SignOutStep, signOutSteps } from '@/foundation/stores/signOutSteps';
import { forgetLinkedDev, linkedDev } from './linkedDev';
import { setPinDue } from './pinDue';
import { cachedProfile, noteSessionEnding, remember, session, setAccount } from './sessionState';

/** Left out when the session was ended from elsewhere: nobody may speak for the account any more. */
const SPEAKING = new Set<SignOutStep>(['liveShares', 'push', 'presence']);

/** What a phone that was logged out from elsewhere keeps for its owner, until somebody else signs in on it. */
const WAITING = new Set<SignOutStep>(['stars', 'drafts', 'actionQueue', 'reminders']);
const WAITING_FOR_PREF = 'acct.waitingFor';

/** A hanging step must not keep the person signed in. */
const LIMIT = 10_000;

onSignOut.add('liveLocation', () => RuzuCall.stopLiveLocation(null));
onSignOut.add('nativeKeys', () => RuzuCall.clearE2EKeys());
onSignOut.add('linkedComputer', forgetLinkedDev);

async function runStep(name: SignOutStep, uid: string | null) {
  try {
    await withTimeout(Promise.resolve(signOutSteps.get(name)?.(uid)), LIMIT);
  } catch (error) {
    logFailure(`Signing out, step "${name}",`, error);
  }
}

async function runSteps(uid: string | null, isWanted: (name: SignOutStep) => boolean = () => true) {
  for (const line of SIGN_OUT_ORDER) await Promise.all(line.filter(isWanted).map((name) => runStep(name, uid)));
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
  // Who is done on a borrowed computer stays signed in on their phone.
  const scope = (await linkedDev()) ? 'local' : 'global';
  await runSteps(uid);
  await endLogin(scope).catch((error) => logFailure('Ending the session', error));
  session.change({ pendingPhone: null });
  setAccount(null);
  remember(null);
  // Not sooner: until here the chats could still be opened.
  setPinDue(false);
}

async function endLogin(scope: 'local' | 'global') {
  try {
    const { data } = await withTimeout(supabase.auth.getSession(), LIMIT);
    if (data.session) await withTimeout(supabase.auth.admin.signOut(data.session.access_token, scope), LIMIT);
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
  if (!uid) return;
  // A computer may be anybody's, and nobody waits for its owner there.
  const keeps = !(await linkedDev());
  if (keeps) writePref(WAITING_FOR_PREF, uid);
  await runSteps(uid, (name) => !SPEAKING.has(name) && !(keeps && WAITING.has(name)));
}

/** For each account that comes in: it must not find what was kept for another one. */
export async function dropWhatWaitsForOthers(uid: string | null): Promise<void> {
  const owner = readPref(WAITING_FOR_PREF, '');
  if (!uid || !owner) return;
  if (owner !== uid) await runSteps(owner, (name) => WAITING.has(name));
  removePref(WAITING_FOR_PREF);
}
