/**
 * The file operations for phones whose build lacks the native module. The script reads and writes small pieces, and the
 * phone's native ciphers do the rest. Without this, such a phone would send media unencrypted and couldn't open encrypted
 * ones.
 */
import { fromBase64, toHex } from '@/foundation/text/bytes';
import { inSlices } from '@/foundation/timing/slices';
import { crypt } from '@/platform/crypto';
import { files } from '@/platform/files';
import { type Content, lock, unlock, type Write } from './lockedFormat';
import type { FileWork } from './operations';

/** Small enough to be read, encrypted and written between two frames. */
const AT_ONCE = 262_144;

async function withScratchFile<T>(work: (uri: string) => Promise<T>): Promise<T> {
  const uri = files.join(files.cacheFolder, 'file-work', toHex(crypt.randomBytes(8)));
  try {
    return await work(uri);
  } finally {
    await files.remove(uri).catch(() => {});
  }
}

async function contentOf(uri: string): Promise<Content> {
  const info = await files.info(uri);
  if (!info || info.isFolder) throw new Error('There is no such file');
  return { size: info.size, atOnce: AT_ONCE, read: (from, to) => files.readBytes(uri, from, to - from) };
}

/** Files of other apps can only be read from the start, so they are copied first. */
async function reading<T>(source: string, work: (content: Content) => Promise<T>): Promise<T> {
  const isOwn = [files.cacheFolder, files.documentFolder].some((folder) => source.startsWith(`${folder}/`));
  if (isOwn) return work(await contentOf(source));
  return withScratchFile(async (copy) => {
    await files.copy(source, copy);
    return work(await contentOf(copy));
  });
}

/** Writes to a scratch file first, so that the destination never contains an incomplete file. */
const writing = (destination: string, fill: (write: Write) => Promise<void>) =>
  withScratchFile(async (growing) => {
    await files.writeBytes(growing, new Uint8Array());
    await fill((bytes) => files.appendBytes(growing, bytes));
    await files.move(growing, destination);
  });

async function copy({ read }: Content, from: number, to: number, write: Write): Promise<void> {
  const starts = Array.from({ length: Math.ceil((to - from) / AT_ONCE) }, (_, i) => from + i * AT_ONCE);
  await inSlices(starts, async (start) => write(await read(start, Math.min(to, start + AT_ONCE))));
}

const converting = (convert: typeof lock) => (source: string, destination: string, key: string) =>
  reading(source, (content) => writing(destination, (write) => convert(content, fromBase64(key), write)));

export const fileWork: FileWork = {
  encryptFile: converting(lock),
  decryptFile: converting(unlock),

  splitFile: (source, folder, partBytes) =>
    reading(source, async (content) => {
      if (!(partBytes >= 1)) throw new RangeError('A part needs a size');
      const parts: string[] = [];
      do {
        const from = parts.length * partBytes;
        const part = files.join(folder, `part${parts.length}`);
        await writing(part, (write) => copy(content, from, Math.min(content.size, from + partBytes), write));
        parts.push(part);
      } while (parts.length * partBytes < content.size);
      return parts;
    }),

  joinFiles: (parts, destination) =>
    writing(destination, async (write) => {
      for (const part of parts) await reading(part, (content) => copy(content, 0, content.size, write));
    }),
};
