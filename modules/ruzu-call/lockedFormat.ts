/**
 * The format of encrypted files: "KEF1", a random base nonce, then the content in separately encrypted chunks. Each chunk
 * also authenticates its number and whether it is the last one, so a reordered or truncated file can't be decrypted.
 */
import { concat, utf8 } from '@/foundation/text/bytes';
import { inSlices } from '@/foundation/timing/slices';
import { crypt } from '@/platform/crypto';

const MAGIC = utf8('KEF1');
const NONCE = 12;
const HEADER = MAGIC.length + NONCE;
const CHUNK = 65_536;
const TAG = 16;
/** How much is read, encrypted and written at a time. With single chunks, waiting would take most of the time. */
const AT_ONCE = 64 * CHUNK;

export interface Content {
  readonly size: number;
  /** How many bytes to process at a time. Smaller where the work blocks the screen. */
  readonly atOnce?: number;
  read(from: number, to: number): Promise<Uint8Array>;
}

export type Write = (bytes: Uint8Array) => Promise<void>;

export const lockedSize = (plainSize: number) => HEADER + plainSize + TAG * Math.max(1, Math.ceil(plainSize / CHUNK));

function nonceOf(base: Uint8Array, index: number): Uint8Array {
  const nonce = base.slice();
  const view = new DataView(nonce.buffer);
  view.setUint32(8, view.getUint32(8) ^ index);
  return nonce;
}

function additionalData(index: number, isLast: boolean): Uint8Array {
  const also = new Uint8Array(5);
  new DataView(also.buffer).setUint32(0, index);
  also[4] = isLast ? 1 : 0;
  return also;
}

type Cipher = typeof crypt.seal;

/** Runs the cipher over all chunks of the content in order. There is always at least one chunk. */
async function convert(
  content: Content,
  { start, pieceSize, cipher }: { start: number; pieceSize: number; cipher: Cipher },
  key: Uint8Array,
  baseNonce: Uint8Array,
  write: Write,
) {
  const count = Math.max(1, Math.ceil((content.size - start) / pieceSize));
  const together = Math.ceil((content.atOnce ?? AT_ONCE) / CHUNK);
  const firsts = Array.from({ length: Math.ceil(count / together) }, (_, i) => i * together);
  const ready = await crypt.prepareKey(key);
  await inSlices(firsts, async (first) => {
    const from = start + first * pieceSize;
    const block = await content.read(from, Math.min(content.size, from + together * pieceSize));
    const pieces = Array.from({ length: Math.min(together, count - first) }, (_, i) => {
      const index = first + i;
      const piece = block.subarray(i * pieceSize, (i + 1) * pieceSize);
      return cipher(ready, nonceOf(baseNonce, index), piece, additionalData(index, index === count - 1));
    });
    await write(concat(...(await Promise.all(pieces))));
  });
}

export async function lock(content: Content, key: Uint8Array, write: Write): Promise<void> {
  const baseNonce = crypt.randomBytes(NONCE);
  await write(concat(MAGIC, baseNonce));
  await convert(content, { start: 0, pieceSize: CHUNK, cipher: crypt.seal }, key, baseNonce, write);
}

/** Decrypts a file chunk by chunk. If this rejects, the chunks written so far must not be used. */
export async function unlock(locked: Content, key: Uint8Array, write: Write): Promise<void> {
  const header = await locked.read(0, Math.min(HEADER, locked.size));
  // Even an empty file has one encrypted chunk, so a header alone means that the file was truncated.
  if (locked.size < HEADER + TAG || MAGIC.some((byte, i) => header[i] !== byte)) throw new Error('not a Ruzuvavi file');
  const how = { start: HEADER, pieceSize: CHUNK + TAG, cipher: crypt.open };
  await convert(locked, how, key, header.slice(MAGIC.length), write);
}

const contentOf = (bytes: Uint8Array): Content => ({
  size: bytes.length,
  read: async (from, to) => bytes.subarray(from, to),
});

async function collected(size: number, run: (write: Write) => Promise<void>): Promise<Uint8Array> {
  const whole = new Uint8Array(size);
  let at = 0;
  await run(async (bytes) => {
    whole.set(bytes, at);
    at += bytes.length;
  });
  return whole.subarray(0, at);
}

/** For small files that are in memory anyway. */
export const lockBytes = (plain: Uint8Array, key: Uint8Array): Promise<Uint8Array> =>
  collected(lockedSize(plain.length), (write) => lock(contentOf(plain), key, write));

export const unlockBytes = (locked: Uint8Array, key: Uint8Array): Promise<Uint8Array> =>
  collected(locked.length, (write) => unlock(contentOf(locked), key, write));
