/**
 * Gives the account a new password after a sign-in by code or passkey. That ends all its other sessions, also those of
 * somebody who got hold of an earlier code. Tries again until it worked.
 */
import { keyValue } from '@/platform/keyValue';
import { changePassword, randomPassword } from './phoneAccounts';
import { session } from './sessionState';

/** Storage key of the account that still needs its new password. */
const DUE = 'ruzuvavi.passwordDue';
const RETRY = 60_000;

let timer: ReturnType<typeof setTimeout> | undefined;

export async function renewPassword(uid: string, phone: string): Promise<void> {
  // Stored first, because the app may end during the request.
  await keyValue.setItem(DUE, uid).catch(() => {});
  if (await changePassword(phone, randomPassword())) await keyValue.removeItem(DUE).catch(() => {});
}

/** Called whenever another user is signed in. */
export async function renewDuePassword(): Promise<void> {
  clearTimeout(timer);
  const due = await keyValue.getItem(DUE).catch(() => null);
  const { user, signingIn } = session.get();
  if (!due || user?.id !== due) return;
  if (!signingIn) await renewPassword(user.id, user.phone);
  clearTimeout(timer);
  timer = setTimeout(renewDuePassword, RETRY);
}
