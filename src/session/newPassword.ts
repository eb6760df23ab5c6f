/**
 * Gives the account a new password after a sign-in by code or passkey, and removes the passkeys of other devices. That
 * ends all its other sessions, and shuts out somebody who got hold of an earlier code. Tries again until it worked.
 */
import { supabase } from '@/foundation/backend/backend';
import { withTimeout } from '@/foundation/errors';
import { keyValue } from '@/platform/keyValue';
import { localPasskeyId } from './passkeyIndex';
import { changePassword, randomPassword } from './phoneAccounts';
import { STEP_LIMIT, session } from './sessionState';

/** Storage key of the account that still needs its new password, or only lacks the second step. */
const DUE = 'ruzuvavi.passwordDue';
const ONLY_PASSKEYS = ' passkeys';
const RETRY = 60_000;

let timer: ReturnType<typeof setTimeout> | undefined;

async function removeOtherPasskeys(phone: string): Promise<boolean> {
  const request = supabase.from('passkeys').delete();
  const own = await localPasskeyId(phone);
  const { error } = await withTimeout(own ? request.neq('id', own) : request.not('id', 'is', null), STEP_LIMIT);
  return !error;
}

async function hasOtherPasskeys(phone: string): Promise<boolean> {
  const { data } = await withTimeout(supabase.from('passkeys').select('id').throwOnError(), STEP_LIMIT);
  const own = await localPasskeyId(phone);
  return data.some(({ id }) => id !== own);
}

/** The account gets its new password by `renewPassword`, or else soon after the next start of the app. */
export const planNewPassword = (uid: string): Promise<void> => keyValue.setItem(DUE, uid);

export async function renewPassword(uid: string, phone: string): Promise<void> {
  // Stored first, because the app may end during the request.
  await planNewPassword(uid).catch(() => {});
  if (!(await changePassword(phone, randomPassword()))) return;
  // Only now, because another session could add one until it ends.
  const isDone = await removeOtherPasskeys(phone).catch(() => false);
  await (isDone ? keyValue.removeItem(DUE) : keyValue.setItem(DUE, uid + ONLY_PASSKEYS)).catch(() => {});
}

async function finish(due: string, uid: string, phone: string): Promise<void> {
  // Somebody may have signed in with another passkey since. Without one, a second new password would only log out the
  // computers that were linked meanwhile.
  if (due === uid || (await hasOtherPasskeys(phone))) await renewPassword(uid, phone);
  else await keyValue.removeItem(DUE);
}

/** Called whenever another user is signed in. */
export async function renewDuePassword(): Promise<void> {
  clearTimeout(timer);
  const due = await keyValue.getItem(DUE).catch(() => null);
  const { user, signingIn } = session.get();
  if (!user || !due?.startsWith(user.id)) return;
  if (!signingIn) await finish(due, user.id, user.phone).catch(() => {});
  clearTimeout(timer);
  timer = setTimeout(renewDuePassword, RETRY);
}
