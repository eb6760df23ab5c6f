/*
 * Checks encrypted files along two paths: a second decryption built directly on node:crypto reads
 * what lockBytes wrote, and unlockBytes must restore the same bytes. The independent path catches
 * a format change that locking and unlocking share, which a round trip alone would miss. The
 * second test damages a file of three chunks and expects a rejection each time.
 */
import { createDecipheriv } from 'node:crypto';
import { crypt } from '@/platform/crypto';
import { lockBytes, lockedSize, unlockBytes } from './lockedFormat';

const CHUNK = 65_536;
const key = crypt.randomBytes(32);

/** Decrypts one chunk by the documented format alone, as another app would. */
function openChunk(locked: Uint8Array, index: number, isLast: boolean): Buffer {
  const nonce = Buffer.from(locked.subarray(4, 16));
  // XOR gives a signed 32-bit number, and writeUInt32BE throws on negative ones, hence the shift.
  nonce.writeUInt32BE((nonce.readUInt32BE(8) ^ index) >>> 0, 8);
  const also = Buffer.alloc(5);
  also.writeUInt32BE(index);
  also[4] = isLast ? 1 : 0;
  const start = 16 + index * (CHUNK + 16);
  const sealed = locked.subarray(start, start + CHUNK + 16);
  const decipher = createDecipheriv('aes-256-gcm', key, nonce).setAAD(also).setAuthTag(sealed.subarray(-16));
  return Buffer.concat([decipher.update(sealed.subarray(0, -16)), decipher.final()]);
}

test.each([
  ['nothing', 0, 32],
  ['one byte', 1, 33],
  ['exactly one chunk', CHUNK, 16 + CHUNK + 16],
  ['one byte more', CHUNK + 1, 16 + CHUNK + 1 + 32],
  ['more than is encrypted at a time', 64 * CHUNK + 5, 16 + 64 * CHUNK + 5 + 65 * 16],
])('%s is encrypted in the agreed format and restored', async (_, size, expected) => {
  const plain = crypt.randomBytes(size);
  const locked = await lockBytes(plain, key);
  expect([locked.length, lockedSize(size)]).toEqual([expected, expected]);
  expect(Buffer.from(locked.subarray(0, 4)).toString()).toBe('KEF1');

  // Size 0 still has chunk 0; 64 * CHUNK + 5 gives 64, the first chunk of the second block read.
  const last = Math.max(1, Math.ceil(size / CHUNK)) - 1;
  expect(openChunk(locked, last, true).equals(plain.subarray(last * CHUNK))).toBe(true);
  if (last > 0) expect(openChunk(locked, 0, false).equals(plain.subarray(0, CHUNK))).toBe(true);
  expect(Buffer.from(plain).equals(await unlockBytes(locked, key))).toBe(true);
});

test('a changed, reordered, truncated or foreign file is never decrypted', async () => {
  const locked = await lockBytes(crypt.randomBytes(3 * CHUNK), key);
  const chunk = (index: number) => locked.subarray(16 + index * (CHUNK + 16), 16 + (index + 1) * (CHUNK + 16));
  const header = locked.subarray(0, 16);
  const changed = locked.slice();
  // Byte 7 belongs to the nonce, so the check of the first four bytes passes and decryption itself
  // has to fail.
  changed[7]! ^= 1;
  const cases = {
    'a header byte': changed,
    'two chunks swapped': Buffer.concat([header, chunk(1), chunk(0), chunk(2)]),
    'the last chunk gone': locked.subarray(0, 16 + 2 * (CHUNK + 16)),
    'all chunks gone': header,
    'half a tag': locked.subarray(0, -8),
    'another file': new Uint8Array(100),
    nothing: new Uint8Array(),
  };
  for (const [what, bytes] of Object.entries(cases)) {
    // If a case is decrypted after all, the promise resolves to its name, which the failure
    // message then shows.
    await expect(unlockBytes(new Uint8Array(bytes), key).then(() => what)).rejects.toBeDefined();
  }
  await expect(unlockBytes(cases['another file'], key)).rejects.toThrow('not a Ruzuvavi file');
  await expect(unlockBytes(locked, crypt.randomBytes(32))).rejects.toBeDefined();
});
