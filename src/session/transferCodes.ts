/**
 * Moves an account to a new phone with a code from the old one. For 15 minutes, the account's password is derived from
 * the code, and the backend stores the encryption keys, encrypted with it.
 */
import { supabase } from '@/foundation/backend/backend';
import { isBusyError, isOfflineError, withTimeout } from '@/foundation/errors';
import { randomBytes } from '@/foundation/text/random';
import { restoreBackup, transferPassword, uploadBackup } from '@/keys/keyBackups';
import { keyValue } from '@/platform/keyValue';
import { authFailure, changePassword, emailFor, passwords, randomPassword } from './phoneAccounts';
import { type AccountProfile, finishSignIn, STEP_LIMIT, session, signingIn } from './sessionState';
import { noteSignIn } from './signInLog';

const WINDOW = 900_000;
const RETRY = 60_000;
const WINDOW_KEY = 'ruzuvavi.transferUntil';
/** Without I, O, 0 and 1. */
const LETTERS = 'ABCDEFGHJKLMNPQRSTUVWXYZ23456789';

/** An account whose password is derived from a code, and when this must end. */
interface OpenWindow {
  uid: string;
  until: number;
  /** This is the new phone, which signed in with the code but could not set a password of its own yet. */
  arrived?: boolean;
}

async function openWindow(): Promise<OpenWindow | null> {
  try {
    const value = JSON.parse((await keyValue.getItem(WINDOW_KEY)) ?? 'null');
    return typeof value?.uid === 'string' && typeof value.until === 'number' ? value : null;
  } catch {
    return null;
  }
}
const keepWindow = (open: OpenWindow) => keyValue.setItem(WINDOW_KEY, JSON.stringify(open));
const closeWindow = () => keyValue.removeItem(WINDOW_KEY).catch(() => {});

/**
 * Sets a random password, unless the account has signed out meanwhile: that would change the password of the next
 * account.
 */
const renewPassword = async ({ id, phone }: AccountProfile): Promise<boolean> =>
  session.get().user?.id === id && changePassword(phone, randomPassword());

/** Returns the formatted code, or null when it could not be created. */
export async function makeTransferCode(): Promise<string | null> {
  // An earlier code that expires now would make the new one useless.
  clearTimeout(timer);
  await ending;
  try {
    return await createCode();
  } finally {
    watchTransfer();
  }
}

async function createCode(): Promise<string | null> {
  const { user } = session.get();
  if (!user) return null;
  const earlier = await openWindow();
  const code = Array.from(randomBytes(12), (byte) => LETTERS[byte % LETTERS.length]).join('');
  try {
    // Stored before the password changes. Otherwise the code might never expire, and would open the account for good.
    await keepWindow({ uid: user.id, until: Date.now() + WINDOW });
    if (!(await changePassword(user.phone, await transferPassword(code)))) {
      // An earlier code is still valid, and expires when it should.
      if (earlier) await keepWindow(earlier);
      return null;
    }
    await withTimeout(uploadBackup('transfer', code), STEP_LIMIT);
    return code.match(/.{4}/g)!.join('-');
  } catch {
    if (await renewPassword(user)) await closeWindow();
    return null;
  }
}

const backupRow = (uid: string) => ({ user_id: uid, kind: 'transfer' });
const deleteBackup = (uid: string) => supabase.from('key_backups').delete().match(backupRow(uid));

let timer: ReturnType<typeof setTimeout> | undefined;
let ending: Promise<void> | undefined;

/** Makes the transfer code of the signed-in account expire in time. Called whenever another user is signed in. */
export async function watchTransfer(): Promise<void> {
  clearTimeout(timer);
  const uid = session.get().user?.id;
  const open = await openWindow();
  // The code of another account expires only once its owner is signed in again, because only they can change their
  // password.
  if (!uid || open?.uid !== uid || session.get().user?.id !== uid) return;
  clearTimeout(timer);
  const end = () => {
    ending = endWindow(open);
  };
  // Limited, so that a clock that was set back doesn't extend the time.
  timer = setTimeout(end, Math.min(WINDOW, Math.max(0, open.until - Date.now())));
}

async function endWindow(open: OpenWindow): Promise<void> {
  const { user } = session.get();
  if (user?.id !== open.uid) return;
  try {
    if (open.arrived || (await isUnused(open.uid))) {
      if (!(await renewPassword(user))) throw new Error('The password is still the old one');
      await deleteBackup(open.uid);
    }
    await closeWindow();
  } catch {
    timer = setTimeout(watchTransfer, RETRY);
  }
}

/**
 * Whether no new phone has used the code. A new phone deletes the backup, and changing the password after that would
 * log it out.
 */
async function isUnused(uid: string): Promise<boolean> {
  const { data, error } = await supabase.from('key_backups').select('kind').match(backupRow(uid)).maybeSingle();
  if (error) throw error;
  return data !== null;
}

export type TransferOutcome = 'ok' | 'needsProfile' | 'wrong' | 'offline' | 'tryLater';

export function signInWithTransferCode(typed: string): Promise<TransferOutcome> {
  return signingIn<TransferOutcome>(async () => {
    const phone = session.get().pendingPhone;
    const code = typed.toUpperCase().replace(/[^A-Z0-9]/g, '');
    if (!phone || code.length !== 12) return 'wrong';
    const signIn = (password: string) =>
      withTimeout(supabase.auth.signInWithPassword({ email: emailFor(phone), password }), STEP_LIMIT);

    let password = await transferPassword(code);
    let { data, error } = await signIn(password);
    if (error && !isOfflineError(error) && !isBusyError(error)) {
      // Older versions of the app derived the password in another way.
      password = `T-${code}`;
      ({ data, error } = await signIn(password));
    }
    if (error) return authFailure(error, 'wrong');
    const uid = data.user?.id;
    if (!uid) return 'offline';

    const restored = await withTimeout(restoreBackup('transfer', code, uid), STEP_LIMIT).catch(() => false);
    if (!restored) await deleteBackup(uid);
    noteSignIn('transfer');
    if (!(await changePassword(phone, randomPassword()))) {
      await passwords.keep(phone, '', password);
      await keepWindow({ uid, until: Date.now(), arrived: true }).catch(() => {});
    }
    return finishSignIn(uid);
  }, 'wrong');
}
