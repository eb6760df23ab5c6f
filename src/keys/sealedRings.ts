/**
 * Key rings as the backend keeps them: sealed with a key that is made from a password. Owns the key of the account's backup
 * code, with which this phone seals the ring anew whenever it changes, without asking for the code again.
 */
import { supabase } from '@/foundation/backend/backend';
import { fromBase64, fromUtf8, toBase64, utf8 } from '@/foundation/text/bytes';
import { LABELS } from '@/foundation/text/labels';
import { randomBytes } from '@/foundation/text/random';
import { crypt } from '@/platform/crypto';
import { network } from '@/platform/network';
import { secureItems } from '@/platform/secureItems';
import { type KeyRing, mergeRings, myRing, parseRing, watchSignIn } from './ringStore';
import { labelled, open, seal } from './sealing';

/** "code": opens with the code that the person chose. "transfer": moves the ring to a new phone, once. */
export type BackupKind = 'code' | 'transfer';

interface SealedRing {
  v: 1;
  salt: string;
  iter: number;
  n: string;
  c: string;
}

/** Made from a password; seals and opens the backups that name the same salt and rounds. */
export interface BackupKey {
  key: Uint8Array;
  salt: string;
  iter: number;
}

/** Rounds that make every guess at a password slow. */
export const BACKUP_KDF_ITER = 310_000;

export const deriveSecretKey = (password: string, salt: Uint8Array, rounds = BACKUP_KDF_ITER): Promise<Uint8Array> =>
  crypt.pbkdf2(utf8(password), salt, rounds, 32);

export async function backupKey(password: string, salt = toBase64(randomBytes(16)), iter = BACKUP_KDF_ITER) {
  return { key: await deriveSecretKey(password, fromBase64(salt), iter), salt, iter };
}

export async function sealRing(ring: KeyRing, { key, salt, iter }: BackupKey): Promise<SealedRing> {
  const [n, c] = await seal(key, utf8(JSON.stringify(ring)), labelled(LABELS.keyBackup));
  return { v: 1, salt, iter, n, c };
}

/** Null when the password was another one, or the ring is another account's. */
export async function openRing({ n, c }: SealedRing, { key }: BackupKey, userId: string): Promise<KeyRing | null> {
  try {
    const plain = await open(key, [n, c], labelled(LABELS.keyBackup));
    return parseRing(fromUtf8(plain), userId);
  } catch {
    return null;
  }
}

/** Null when there is none. Rejects when that can't be told: whoever took it for none would lose what lies there. */
export async function readBackup(kind: BackupKind): Promise<SealedRing | null> {
  const request = supabase.from('key_backups').select('blob').eq('kind', kind).maybeSingle();
  // The client would try for seven seconds before it says that there is no network.
  const { data } = await request.retry(network.isOnline()).throwOnError();
  return data?.blob ?? null;
}

export const backupExists = async (kind: BackupKind): Promise<boolean> => (await readBackup(kind)) !== null;

const itemOf = (userId: string) => `ruzuvavi.e2e.bk.${userId}`;

export async function keepCodeKey(userId: string, { key, salt, iter }: BackupKey): Promise<void> {
  await secureItems.keep(itemOf(userId), JSON.stringify({ key: toBase64(key), salt, iter }));
}

export const dropCodeKey = (userId: string): void => secureItems.remove(itemOf(userId));

function codeKey(userId: string): BackupKey | null {
  try {
    const { key, salt, iter = BACKUP_KDF_ITER } = JSON.parse(secureItems.get(itemOf(userId)) || 'null');
    return { key: fromBase64(key), salt, iter };
  } catch {
    return null;
  }
}

/** Whether this phone can renew the backup that the person's code opens. */
export const hasBackupCode = async (userId: string): Promise<boolean> => codeKey(userId) !== null;

/** Adds the ring in memory to the backup. What is there stays: this phone may know the code and yet lack some of the keys. */
export async function refreshBackups(): Promise<void> {
  const ring = myRing();
  const code = ring && codeKey(ring.userId);
  if (!code) return;
  const { signal } = watchSignIn(ring.userId);
  const backup = await readBackup('code');
  if (backup?.salt !== code.salt) return;
  const blob = await sealRing(mergeRings(ring, await openRing(backup, code, ring.userId)), code);
  await supabase
    .from('key_backups')
    .update({ blob, updated_at: new Date().toISOString() })
    .match({ user_id: ring.userId, kind: 'code' })
    // Only over a backup of the same code: a newer one, set on another phone, would stop opening.
    .eq('blob->>salt', code.salt)
    .abortSignal(signal);
}
