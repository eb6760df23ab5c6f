/** Simulates a phone whose build lacks the native module, with the browser's files. */
import { toBase64 } from '@/foundation/text/bytes';
import { crypt } from '@/platform/crypto';
import { files } from '@/platform/files';
import { unlockBytes } from './lockedFormat';
import type { FileWork } from './operations';

jest.mock('expo', () => ({ requireOptionalNativeModule: () => null }));
// The web preset would resolve `./fileWork` to the `.web` file. Naming the extension selects the
// phone's implementation.
jest.mock('./fileWork', () => jest.requireActual('./fileWork.ts'));
const phone = jest.requireActual<{ nativeModule: FileWork }>('./index.ts').nativeModule;

const key = crypt.randomBytes(32);
const at = (name: string) => files.join(files.documentFolder, name);
const same = (one: Uint8Array, other: Uint8Array) => Buffer.from(one).equals(other);

// An empty file still gives one part. 262,144 bytes fill exactly one read, and 700,001 need three,
// the last one incomplete.
test.each([
  [0, 1],
  [262_144, 1],
  [700_001, 3],
])('%d bytes are encrypted in the common format, split into %d parts and restored', async (size, count) => {
  const plain = crypt.randomBytes(size);
  await files.writeBytes(at('plain'), plain);
  await phone.encryptFile(at('plain'), at('locked'), toBase64(key));
  // Decrypts without `decryptFile`, so an error that both directions share can't cancel itself
  // out.
  expect(same(plain, await unlockBytes(await files.readBytes(at('locked')), key))).toBe(true);

  const parts = await phone.splitFile(at('locked'), at('parts'), 300_000);
  expect(parts).toHaveLength(count);
  await phone.joinFiles(parts, at('joined'));
  await phone.decryptFile(at('joined'), at('opened'), toBase64(key));
  expect(same(plain, await files.readBytes(at('opened')))).toBe(true);
});

test('A truncated file leaves nothing behind, although its beginning can be decrypted', async () => {
  await files.writeBytes(at('plain'), crypt.randomBytes(700_001));
  await phone.encryptFile(at('plain'), at('locked'), toBase64(key));
  // 600,000 bytes span more than two reads, so decryption has already begun when the end turns out
  // to be missing.
  await files.writeBytes(at('cut'), await files.readBytes(at('locked'), 0, 600_000));
  await expect(phone.decryptFile(at('cut'), at('half'), toBase64(key))).rejects.toBeDefined();
  // The scratch file is moved to the destination only after the last write.
  expect(await files.info(at('half'))).toBeNull();
  // The scratch file must be gone as well. A cache folder that doesn't exist counts as empty.
  expect((await files.info(files.cacheFolder))?.size ?? 0).toBe(0);
});
