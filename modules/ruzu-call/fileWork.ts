/**
 * The module's work on files for a phone whose build lacks it: the script reads and writes small pieces, the phone's native
 * ciphers do the rest. Without it, media would leave that phone in the clear, and locked ones would not open there.
 */
import { fromBase64, toHex } from '@/foundation/text/bytes';
import { inSlices } from '@/foundation/timing/slices';
import { crypt } from '@/platform/crypto';
import { files } from '@/platform/files';
import { type Content, lock, unlock, type Write } from './lockedFormat';
import type { FileWork } from './operations';

/** Little enough to be read, sealed and written between two frames. */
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

/** What another app lends can only be read from its beginning, so it is copied first. */
async function reading<T>(source: string, work: (content: Content) => Promise<T>): Promise<T> {
  const isOwn = [files.cacheFolder, files.documentFolder].some((folder) => source.startsWith(`${folder}/`));
  if (isOwn) return work(await contentOf(source));
  return withScratchFile(async (copy) => {
    await files.copy(source, copy);
    return work(await contentOf(copy));
  });
}

/** The file appears only when all of it is written. */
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
