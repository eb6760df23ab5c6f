/** The browser's implementation of the file operations. It runs in a worker if possible, otherwise in the page. */
import { fromBase64 } from '@/foundation/text/bytes';
import { fileStore, pathOf, readBlob } from '@/platform/browserFiles';
import { join } from '@/platform/paths';
import { type Content, lock, unlock } from './lockedFormat';
import type { FileWork } from './operations';

async function blobOf(uri: string): Promise<Blob> {
  const blob = await readBlob(uri);
  if (!blob) throw new Error('There is no such file');
  return blob;
}

const contentOf = (blob: Blob): Content => ({
  size: blob.size,
  // `slice` only refers to the range, and `arrayBuffer` then loads it, so a large file is read
  // piece by piece.
  read: async (from, to) => new Uint8Array(await blob.slice(from, to).arrayBuffer()),
});

async function convertFile(convert: typeof lock, source: string, destination: string, key: string) {
  // A missing source throws here, before the destination is opened for writing.
  const blob = await blobOf(source);
  await (await fileStore()).write(pathOf(destination), (put) => convert(contentOf(blob), fromBase64(key), put));
}

export const fileWork: FileWork = {
  encryptFile: (source, destination, key) => convertFile(lock, source, destination, key),
  decryptFile: (source, destination, key) => convertFile(unlock, source, destination, key),

  async splitFile(source, folder, partBytes) {
    // The negated comparison also rejects NaN. With a size of 0 the loop below would never
    // advance.
    if (!(partBytes >= 1)) throw new RangeError('A part needs a size');
    const blob = await blobOf(source);
    const store = await fileStore();
    const parts: string[] = [];
    // Runs at least once, so an empty file gives one empty part. 700,000 bytes in parts of 300,000
    // give three, the last with 100,000, because `slice` stops at the end of the blob.
    do {
      const from = parts.length * partBytes;
      const part = join(folder, `part${parts.length}`);
      await store.write(pathOf(part), (put) => put(blob.slice(from, from + partBytes)));
      parts.push(part);
    } while (parts.length * partBytes < blob.size);
    return parts;
  },

  async joinFiles(parts, destination) {
    // Looks up all parts before writing, so a missing one fails early. The result keeps the order
    // of `parts`.
    const blobs = await Promise.all(parts.map(blobOf));
    await (await fileStore()).write(pathOf(destination), async (put) => {
      // Waiting for each `put` keeps the parts in sequence.
      for (const blob of blobs) await put(blob);
    });
  },
};
