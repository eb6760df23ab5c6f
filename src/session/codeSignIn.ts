/** Signing in with the code that was sent to the number, or with the test code where nothing is sent. */
import { supabase } from '@/foundation/backend/backend';
import { TEST_CODE } from '@/foundation/backend/settings';
import { isBusyError, isOfflineError, withTimeout } from '@/foundation/errors';
import { writePref } from '@/foundation/stores/prefs';
import { type CodeRequestOutcome, otpSend, otpVerify } from './otp';
import { authFailure, changePassword, emailFor, passwords, phoneOf, randomPassword } from './phoneAccounts';
import { finishSignIn, type SignInOutcome, STEP_LIMIT, session, signingIn } from './sessionState';
import { noteSignIn } from './signInLog';

export type { CodeRequestOutcome } from './otp';

/** A code that was accepted but has not led to a session yet. It serves once, so a retry needs this token and no code. */
let held: { phone: string; tokenHash: string } | undefined;

export async function requestCode(phone: string): Promise<CodeRequestOutcome> {
  const outcome = await otpSend(phone);
  if (outcome === 'sent' || outcome === 'test' || outcome === 'wait') {
    const otpMode = outcome === 'test' ? 'test' : 'sms';
    session.change({ pendingPhone: phone, otpMode });
    writePref('otpMode', otpMode);
    if (outcome === 'sent' || held?.phone !== phone) held = undefined;
  }
  return outcome;
}

export function verifyCode(code: string): Promise<SignInOutcome> {
  return signingIn<SignInOutcome>(async () => {
    const phone = session.get().pendingPhone;
    if (!phone) return 'wrong';
    if (await isProved(phone)) return 'needsProfile';
    if (held?.phone === phone) return signInWithToken(phone, held.tokenHash);
    if (!/^[0-9]{6}$/.test(code)) return 'wrong';
    const check = await otpVerify(phone, code);
    switch (check.kind) {
      case 'ok':
        held = { phone, tokenHash: check.tokenHash };
        return signInWithToken(phone, check.tokenHash);
      case 'test':
        return code === TEST_CODE ? signInForTest(phone) : 'wrong';
      case 'busy':
        return 'tryLater';
      default:
        return check.kind;
    }
  }, 'tryLater');
}

/** Whether the code was accepted earlier. Whoever goes back from the profile step sees the code screen with a used code. */
async function isProved(phone: string): Promise<boolean> {
  if (!session.get().hasNoProfile) return false;
  const { data } = await supabase.auth.getSession();
  return phoneOf(data.session?.user.email) === phone;
}

async function signInWithToken(phone: string, tokenHash: string): Promise<SignInOutcome> {
  const request = supabase.auth.verifyOtp({ type: 'magiclink', token_hash: tokenHash });
  const { data, error } = await withTimeout(request, STEP_LIMIT);
  if (error) {
    const mayServeLater = isOfflineError(error) || isBusyError(error);
    if (!mayServeLater) held = undefined;
    return authFailure(error, 'tryLater');
  }
  if (!data.user) return 'offline';
  held = undefined;
  noteSignIn('sign_in');
  if (!passwords.get(phone)) await changePassword(phone, randomPassword());
  return finishSignIn(data.user.id);
}

/** Where no SMS is sent, this device's password proves the number, and the first device to come makes the account. */
async function signInForTest(phone: string): Promise<SignInOutcome> {
  const known = passwords.get(phone);
  const again = known && (await signInAgain(phone, known));
  // A backend that began anew knows neither the password nor the number.
  const { user, error } = !again || isRefusal(again.error) ? await signUp(phone) : again;
  if (error) return authFailure(error, 'taken');
  return user ? finishSignIn(user.id) : 'offline';
}

const signIn = (phone: string, password: string) =>
  withTimeout(supabase.auth.signInWithPassword({ email: emailFor(phone), password }), STEP_LIMIT);

const isRefusal = (error: unknown) => error !== null && !isOfflineError(error) && !isBusyError(error);

async function signInAgain(phone: string, known: string) {
  let { data, error } = await signIn(phone, known);
  const next = passwords.get(phone, '.next');
  if (isRefusal(error) && next && next !== known) {
    // The service took a change whose answer was lost.
    const again = await signIn(phone, next);
    if (!isRefusal(again.error)) ({ data, error } = again);
    if (!again.error) {
      await passwords.keep(phone, '', next);
      passwords.forget(phone, '.next');
    }
  }
  if (!error) noteSignIn('sign_in');
  return { user: data.user, error };
}

async function signUp(phone: string) {
  let password = passwords.get(phone, '.pending');
  if (!password) {
    password = randomPassword();
    await passwords.keep(phone, '.pending', password);
  }
  const made = await withTimeout(supabase.auth.signUp({ email: emailFor(phone), password }), STEP_LIMIT);
  let { user } = made.data;
  let error: unknown = made.error;
  if (isRefusal(error)) {
    // The account may be there because an earlier answer was lost.
    const again = await signIn(phone, password);
    if (!isRefusal(again.error)) {
      ({ user } = again.data);
      error = again.error;
    }
  }
  if (!error) {
    await passwords.keep(phone, '', password);
    passwords.forget(phone, '.pending');
  }
  return { user, error };
}
