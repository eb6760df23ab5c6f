/** Finds out at the start who is signed in, from what the device holds whenever that is enough. */
import { SESSION_KEY, sessionStorage, supabase } from '@/foundation/backend';
import { withTimeout } from '@/foundation/errors';
import { cachedProfile, refreshProfile, session, sessionEndings, setAccount } from './sessionState';
import { sessionLost } from './signOut';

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

export async function restoreSession(): Promise<void> {
  try {
    await restore();
  } finally {
    session.change({ ready: true });
  }
}

async function restore() {
  const before = sessionEndings();
  const isOver = () => before !== sessionEndings();

  const [cached, login] = await Promise.all([cachedProfile(), storedLogin()]);
  if (isOver()) return;
  const known = cached?.id === login ? cached : null;
  if (known) {
    setAccount(known.id);
    session.change({ user: known, ready: true });
  }

  const asked = supabase.auth.getSession().then(({ data }) => data.session);
  // Undefined: no answer.
  const current = await (known ? asked : withTimeout(asked, LONGEST_WAIT)).catch(() => undefined);
  if (isOver()) return;
  if (current === null && (await storedLogin()) === undefined) {
    if (!isOver()) await sessionLost();
    return;
  }
  if (isOver()) return;

  const uid = current?.user.id ?? login ?? cached?.id;
  if (!uid) return;
  setAccount(uid);
  if (cached?.id === uid && !session.get().user) session.change({ user: cached });
  refreshProfile();
}
