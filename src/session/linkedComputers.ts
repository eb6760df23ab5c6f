/**
 * Signing a computer in from the phone: what the phone hands over, how the computer comes in with it, and how the phone
 * logs all computers out.
 */
import { supabase } from '@/foundation/backend/backend';
import { withTimeout } from '@/foundation/errors';
import { importRing, myRing } from '@/keys/keyRing';
import { keepLinkedDev } from './linkedDev';
import { changePassword, emailFor, passwords, randomPassword } from './phoneAccounts';
import { type AccountProfile, finishSignIn, STEP_LIMIT, session, signingIn } from './sessionState';
import { noteSignIn } from './signInLog';
import { sessionLost } from './signOut';

/** Everything a computer needs to be this account. Travels sealed, from the phone to that computer only. */
export interface LinkSecrets {
  email: string;
  /** Serves once. */
  tokenHash?: string;
  /** Only when there was no token. */
  password?: string;
  /** The key ring as JSON. */
  ring: string;
  userId: string;
  /** The computer's id among the linked ones. */
  dev: string;
}

const BIND_TRIES = 3;
const BIND_PAUSE = 1000;

/** Null when the phone has not got its keys or nothing to sign in with. */
export async function linkSecrets(user: AccountProfile, code: string): Promise<Omit<LinkSecrets, 'dev'> | null> {
  const ring = myRing();
  if (ring?.userId !== user.id) return null;
  const secrets = { email: emailFor(user.phone), ring: JSON.stringify(ring), userId: user.id };
  const request = supabase.functions.invoke('ruzu-link', { body: { code } });
  const answer = await withTimeout(request, STEP_LIMIT).catch(() => null);
  const tokenHash = answer?.data?.token_hash;
  if (typeof tokenHash === 'string') return { ...secrets, tokenHash };
  const password = passwords.get(user.phone);
  return password ? { ...secrets, password } : null;
}

/** All or nothing: a computer that is not fully linked, perhaps a shared one, keeps neither session nor keys. */
export async function signInLinked(secrets: LinkSecrets): Promise<boolean> {
  const { email, tokenHash, password = '' } = secrets;
  const login = tokenHash
    ? supabase.auth.verifyOtp({ type: 'magiclink', token_hash: tokenHash })
    : supabase.auth.signInWithPassword({ email, password });
  const linked = await signingIn(async () => {
    const { data } = await withTimeout<{ data: { user: { id: string } | null } }>(login, STEP_LIMIT);
    return data.user?.id === secrets.userId && (await settle(secrets));
  }, false);
  if (linked === true) return true;
  // An answer that was too late for the person must not sign them in either.
  const undone = login.then(({ data }) => (data.session ? leaveComputer() : undefined));
  await withTimeout(undone, STEP_LIMIT).catch(() => {});
  return false;
}

async function settle({ ring: text, userId, dev }: LinkSecrets): Promise<boolean> {
  const ring = JSON.parse(text);
  if (ring.userId !== userId) return false;
  await importRing(ring);
  await keepLinkedDev(dev);
  if (!(await bind(dev))) return false;
  noteSignIn('computer');
  return (await finishSignIn(userId)) === 'ok';
}

/** Registers this computer, so that the phone can log it out. */
async function bind(dev: string): Promise<boolean> {
  for (let tries = 1; ; tries++) {
    const { error } = await withTimeout(supabase.rpc('linked_bind', { dev }), STEP_LIMIT);
    if (!error) return true;
    if (tries === BIND_TRIES) return false;
    await new Promise((resolve) => setTimeout(resolve, BIND_PAUSE));
  }
}

/** The session goes first: whoever reloads the page now must not find it. */
const leaveComputer = () => Promise.all([sessionLost(), supabase.auth.signOut({ scope: 'local' })]);

/** Ends every computer's session of the account. */
export async function logOutComputers(): Promise<boolean> {
  const { user } = session.get();
  if (!user) return false;
  try {
    const counted = await withTimeout(supabase.rpc('linked_unbound'), STEP_LIMIT).catch(() => null);
    // Without an answer there may be sessions that no row ends.
    const unbound = !counted || counted.error ? 1 : Number(counted.data) || 0;
    const removal = supabase.from('linked_devices').delete().eq('user_id', user.id);
    const removed = await withTimeout(removal, STEP_LIMIT).catch(() => null);
    if (removed && !removed.error && unbound === 0) return true;
    if (!(await changePassword(user.phone, randomPassword()))) return false;
    const { error } = await withTimeout(supabase.auth.signOut({ scope: 'others' }), STEP_LIMIT);
    return !error;
  } catch {
    return false;
  }
}
