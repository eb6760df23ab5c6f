/**
 * How a phone number is an account of the auth service: an address made from the number, and a random password that only
 * this device knows. Owns the stored passwords.
 */
import { supabase } from '@/foundation/backend/backend';
import { ACCOUNT_MAIL_DOMAIN } from '@/foundation/backend/settings';
import { isBusyError, isOfflineError, withTimeout } from '@/foundation/errors';
import { randomBytes } from '@/foundation/text/random';
import { secureItems } from '@/platform/secureItems';
import { STEP_LIMIT } from './sessionState';

export const emailFor = (phone: string) => `p${phone.replace(/\D/g, '')}@${ACCOUNT_MAIL_DOMAIN}`;

/** The number that was proved at sign-in; null for an address of another kind. */
export function phoneOf(email: string | undefined): string | null {
  const [name = '', domain = ''] = (email ?? '').split('@');
  const digits = /^p(\d{6,15})$/.exec(name)?.[1];
  return digits && domain.toLowerCase() === ACCOUNT_MAIL_DOMAIN.toLowerCase() ? `+${digits}` : null;
}

/** Without I, O, l, 0 and 1. */
const LETTERS = 'ABCDEFGHJKLMNPQRSTUVWXYZabcdefghijkmnopqrstuvwxyz23456789';
export const randomLetters = (length: number) =>
  Array.from(randomBytes(length), (byte) => LETTERS[byte % LETTERS.length]).join('');
export const randomPassword = () => randomLetters(40);

/**
 * "next" is the password that a change is setting and "pending" that of a sign-up: kept before the request, because its
 * answer may get lost.
 */
type Slot = '' | '.next' | '.pending';
const itemOf = (phone: string, slot: Slot) => `ruzuvavi.pw.${phone}${slot}`;

export const passwords = {
  /** Null when there is none, or none that can be read. */
  get(phone: string, slot: Slot = ''): string | null {
    try {
      return secureItems.get(itemOf(phone, slot)) || null;
    } catch {
      return null;
    }
  },
  /** Ends when the password can no longer get lost. */
  keep: (phone: string, slot: Slot, password: string) => secureItems.keep(itemOf(phone, slot), password),
  forget(phone: string, slot: Slot = ''): void {
    try {
      secureItems.remove(itemOf(phone, slot));
    } catch {}
  },
};

export async function forgetAccountPassword(phone: string): Promise<void> {
  passwords.forget(phone);
}

/** What a refusal of the auth service means to the person; `otherwise` when it was a real refusal. */
export function authFailure<T>(error: unknown, otherwise: T): T | 'offline' | 'tryLater' {
  if (isOfflineError(error)) return 'offline';
  return isBusyError(error) ? 'tryLater' : otherwise;
}

/** Gives the signed-in account another password. The auth service ends the account's other sessions with it. */
export async function changePassword(phone: string, password: string): Promise<boolean> {
  await passwords.keep(phone, '.next', password).catch(() => {});
  try {
    const { error } = await withTimeout(supabase.auth.updateUser({ password }), STEP_LIMIT);
    if (error) {
      // A change whose answer was lost may have been made.
      if (!isOfflineError(error)) passwords.forget(phone, '.next');
      return false;
    }
  } catch {
    return false;
  }
  await passwords.keep(phone, '', password).then(
    () => passwords.forget(phone, '.next'),
    () => {},
  );
  return true;
}
