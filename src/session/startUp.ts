/** Finds out who is signed in, at the start from what the device holds, and follows what happens to the sign-in later. */

import { forgetSession, onRefusal, SESSION_KEY, sessionStorage, supabase } from '@/foundation/backend/backend';
import { withTimeout } from '@/foundation/errors';
import { onActiveUid } from '@/foundation/stores/account';
import { appState } from '@/platform/appState';
import { network } from '@/platform/network';
import { linkedDev } from './linkedDev';
import { linkedAlive } from './linkProtocol';
import { cachedProfile, refreshProfile, session, setAccount, watchEndings } from './sessionState';
import { dropWhatWaitsForOthers, isSigningOut, sessionLost } from './signOut';

/** How long the first screen waits for the auth service when the device's own memory does not tell enough. */
const LONGEST_WAIT = 4000;

/** Undefined: there is no sign-in. Null: there is one, but it does not tell whose. */
async function storedLogin(): Promise<string | null | undefined> {
  try {
    const text = await sessionStorage.getItem(SESSION_KEY);
    if (text === null) return undefined;
    const login = JSON.parse(text);
    return login.refresh_token && typeof login.user?.id === 'string' ? login.user.id : null;
  } catch {
    return null;
  }
}

/** Lets the first frame show who is signed in, if what the device holds leaves no doubt. The rest is for `startSession`. */
export async function recallSession(): Promise<void> {
  const [cached, login] = await Promise.all([cachedProfile(), storedLogin()]);
  if (cached?.id !== login) return;
  setAccount(cached?.id ?? null);
  session.change({ user: cached, ready: true });
}

/** Returns the way to stop following. */
export function startSession(): () => void {
  const stopAccounts = onActiveUid(dropWhatWaitsForOthers);
  // Also tells what other tabs of the browser do.
  const { data } = supabase.auth.onAuthStateChange((event, login) => {
    if (event === 'INITIAL_SESSION' || isSigningOut()) return;
    if (login) setAccount(login.user.id);
    else sessionLost();
  });
  const askForProfile = () => {
    if (!session.get().user) refreshProfile();
  };
  const stopNetwork = network.onNetwork((online) => {
    if (online) askForProfile();
  });
  const stopPhase = appState.onAppPhase((phase) => {
    if (phase !== 'active') return;
    askForProfile();
    noticeEnding().catch(() => {});
  });
  const stopRefusals = onRefusal.add(() => noticeEnding().catch(() => {}));
  restore()
    .finally(() => session.change({ ready: true }))
    .then(noticeEnding)
    .catch(() => {});

  return () => {
    data.subscription.unsubscribe();
    stopAccounts();
    stopPhase();
    stopNetwork();
    stopRefusals();
  };
}

let noticing: Promise<void> | undefined;

/** The client takes a session that was ended on another device for a good one for up to an hour unless it asks. */
function noticeEnding(): Promise<void> {
  noticing ??= askForEnding().finally(() => {
    noticing = undefined;
  });
  return noticing;
}

/** A service with new keys refuses an old token too, but renews it. */
async function cannotRenew(): Promise<boolean> {
  const { error } = await supabase.auth.refreshSession();
  return error?.code === 'refresh_token_not_found';
}

async function askForEnding() {
  if (!session.get().accountId) return;
  const isOver = watchEndings();
  const { error } = await supabase.auth.getUser();
  // The client itself drops a session that is gone, but not one whose account is, nor one of a backend that began anew.
  const isGone = error?.code === 'user_not_found' || (error?.code === 'bad_jwt' && (await cannotRenew()));
  if (isGone && !isOver()) await forgetSession();
  // The phone shows when each of its computers was last used.
  const dev = !error && (await linkedDev());
  if (dev) await linkedAlive(dev);
}

async function restore() {
  const isOver = watchEndings();
  const [cached, login] = await Promise.all([cachedProfile(), storedLogin()]);
  if (isOver()) return;
  if (login === undefined) return sessionLost();

  const known = cached?.id === login ? cached : null;
  if (known) {
    setAccount(known.id);
    session.change({ user: known, ready: true });
  }
  const asked = supabase.auth.getSession().then(({ data }) => data.session);
  const current = await (known ? asked : withTimeout(asked, LONGEST_WAIT)).catch(() => null);
  if (isOver()) return;

  // Without an answer the person stays signed in; the client goes on trying.
  const uid = current?.user.id ?? login ?? cached?.id;
  if (!uid) return;
  setAccount(uid);
  if (cached?.id === uid && !session.get().user) session.change({ user: cached });
  refreshProfile();
}
