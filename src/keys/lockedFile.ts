/** Encrypts files before upload, each with its own key, which travels inside the encrypted message. */

import { RuzuCall } from '@/foundation/phone/companion';
import { fromBase64, toBase64 } from '@/foundation/text/bytes';
import { randomBytes } from '@/foundation/text/random';
import { lockBytes as lockWith } from '../../modules/ruzu-call/lockedFormat';

export const newFileKey = (): string => toBase64(randomBytes(32));

/** Encrypts a small file that is already in memory. */
export const lockBytes = async (plain: Uint8Array, fileKey: string): Promise<Uint8Array> =>
  lockWith(plain, fromBase64(fileKey));

/** Encrypts a file. Like `unlockFile`, it replaces the destination only when the result is complete. */
export async function lockFile(source: string, destination: string, fileKey: string): Promise<void> {
  if (!RuzuCall.available) throw new Error('file locking needs the phone app');
  await RuzuCall.encryptFile(source, destination, fileKey);
}

export async function unlockFile(source: string, destination: string, fileKey: string): Promise<void> {
  if (!RuzuCall.available) throw new Error('file unlocking needs the phone app');
  await RuzuCall.decryptFile(source, destination, fileKey);
}
