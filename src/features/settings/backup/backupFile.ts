/**
 * File format of a chat backup: "KCB1", a version byte, salt and iteration count of the key derivation, a nonce, and
 * the encrypted content, which is bound to one account.
 */
import { concat, fromBase64, fromUtf8, toBase64, utf8 } from '@/foundation/text/bytes';
import { LABELS } from '@/foundation/text/labels';
import { randomBytes } from '@/foundation/text/random';
import { BACKUP_KDF_ITER } from '@/keys/keyBackups';
import { type BackupKey, backupKey } from '@/keys/sealedRings';
import { labelled } from '@/keys/sealing';
import { crypt } from '@/platform/crypto';

const MAGIC = 'KCB1';
const VERSION = 1;
const SALT_AT = 5;
const ROUNDS_AT = 21;
const NONCE_AT = 25;
const HEADER = 37;
const TAG = 16;

const MAX_BACKUP_BYTES = 52_428_800;
export const MAX_CONTENT_BYTES = MAX_BACKUP_BYTES - HEADER - TAG;

const labelOf = (uid: string) => labelled(LABELS.chatBackup, uid);

export async function sealBackup(
  content: Uint8Array,
  { key, salt, iter }: BackupKey,
  uid: string,
): Promise<Uint8Array> {
  const nonce = randomBytes(HEADER - NONCE_AT);
  const rounds = new Uint8Array(4);
  new DataView(rounds.buffer).setUint32(0, iter);
  const sealed = await crypt.seal(key, nonce, content, labelOf(uid));
  return concat(utf8(MAGIC), Uint8Array.of(VERSION), fromBase64(salt), rounds, nonce, sealed);
}

/** Null when the password is wrong, the file is damaged or the backup belongs to another account. */
export async function openBackup(
  file: Uint8Array,
  password: string,
  uid: string,
): Promise<{ content: Uint8Array; key: BackupKey } | null> {
  if (!isBackup(file)) return null;
  const rounds = new DataView(file.buffer, file.byteOffset).getUint32(ROUNDS_AT) || BACKUP_KDF_ITER;
  const key = await backupKey(password, toBase64(file.subarray(SALT_AT, ROUNDS_AT)), rounds);
  try {
    const content = await crypt.open(key.key, file.subarray(NONCE_AT, HEADER), file.subarray(HEADER), labelOf(uid));
    return { content, key };
  } catch {
    return null;
  }
}

export const isBackup = (file: Uint8Array): boolean =>
  file.length >= HEADER + TAG && fromUtf8(file.subarray(0, MAGIC.length)) === MAGIC && file[MAGIC.length] === VERSION;
