/**
 * Linked computers: the secrets that the phone sends, the computer's sign-in with them, and logging out all computers
 * from the phone.
 */
import { supabase } from '@/foundation/backend/backend';
import { withTimeout } from '@/foundation/errors';
import { importRing, myRing } from '@/keys/keyRing';
import { keepLinkedDev, linkedDev } from './linkedDev';
import { changePassword, emailFor, passwords, randomPassword } from './phoneAccounts';
import { type AccountProfile, finishSignIn, STEP_LIMIT, session, signingIn } from './sessionState';
import { noteSignIn } from './signInLog';
import { undoSignIn } from './signOut';

/** Everything a computer needs to use the account. Sent encrypted, from the phone to this computer only. */
export interface LinkSecrets {
  email: string;
  /** A sign-in token that works once. */
  tokenHash?: string;
  /** Sent only when there was no token. */
  password?: string;
  /** The key ring as JSON. */
  ring: string;
  userId: string;
  /** The computer's id among the linked ones. */
  dev: string;
}

const BIND_TRIES = 3;
const BIND_PAUSE = 1000;

/** Null when the phone has no keys, or neither a token nor a password. */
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

/** Signs this computer in. If a step fails, it keeps neither session nor keys, because it may be shared. */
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
  // A response that comes after the timeout must not sign the computer in either.
  const undone = login.then(({ data }) => (data.session ? undoSignIn() : undefined));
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

/** Ends the account's sessions on all computers. */
export async function logOutComputers(): Promise<boolean> {
  const { user } = session.get();
  if (!user) return false;
  const isComputer = (await linkedDev()) !== null;
  try {
    const counted = await withTimeout(supabase.rpc('linked_unbound'), STEP_LIMIT).catch(() => null);
    // Without a response, there may be sessions that deleting the rows below doesn't end.
    const unbound = !counted || counted.error ? 1 : Number(counted.data) || 0;
    const removal = supabase.from('linked_devices').delete().eq('user_id', user.id);
    const removed = await withTimeout(removal, STEP_LIMIT).catch(() => null);
    const isRemoved = !!removed && !removed.error;
    // On a computer, the backend counts the phone's session too, and a new password would log the phone out.
    if (isComputer || (isRemoved && unbound === 0)) return isRemoved;
    // If another user has signed in meanwhile, their password would change.
    if (session.get().user?.id !== user.id) return false;
    if (!(await changePassword(user.phone, randomPassword()))) return false;
    const { error } = await withTimeout(supabase.auth.signOut({ scope: 'others' }), STEP_LIMIT);
    return !error;
  } catch {
    return false;
  }
}
