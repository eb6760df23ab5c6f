/** Whether the person who holds the phone may pay with this account. */
import type { Dictionary } from '@/i18n/en';
import { hasPin } from '@/messaging/chatService';
import { phoneLock } from '@/platform/phoneLock';

/**
 * A phone that knows its owner asks by itself, and then the PIN is never asked for. "pin": the account's two-step PIN decides.
 * "offline": nobody can tell, so nothing may be paid.
 */
export async function askPayer(t: Dictionary): Promise<'yes' | 'no' | 'pin' | 'offline'> {
  if (await phoneLock.hasBiometrics()) return (await phoneLock.ask(t.payConfirmLock, t.cancel)) ? 'yes' : 'no';
  return hasPin().then(
    (has) => (has ? 'pin' : 'yes'),
    () => 'offline',
  );
}
