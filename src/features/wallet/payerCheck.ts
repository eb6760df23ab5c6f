/** Checks that whoever holds the phone may pay with this account. */
import { withTimeout } from '@/foundation/errors';
import type { Dictionary } from '@/i18n/en';
import { hasPin } from '@/messaging/chatService';
import { phoneLock } from '@/platform/phoneLock';

/** After this time, the question counts as lost. */
const ANSWER_MS = 20_000;

/**
 * Phones with biometrics use those instead of the PIN. "pin": the user must enter the account's two-step PIN.
 * "offline": the app could not find out whether a PIN is set, so nothing may be paid.
 */
export async function askPayer(t: Dictionary): Promise<'yes' | 'no' | 'pin' | 'offline'> {
  if (await phoneLock.hasBiometrics()) return (await phoneLock.ask(t.payConfirmLock, t.cancel)) ? 'yes' : 'no';
  return withTimeout(hasPin(), ANSWER_MS).then(
    (has) => (has ? 'pin' : 'yes'),
    () => 'offline',
  );
}
