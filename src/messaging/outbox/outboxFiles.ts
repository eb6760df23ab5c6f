/** The files of unsent messages. Each job has its own folder until its message is sent. */
import { logFailure } from '@/foundation/errors';
import { withSpace } from '@/media/fullStorage';
import { keptSentFile } from '@/media/mediaSource';
import { endingOf, fileSize } from '@/media/upload';
import { files } from '@/platform/files';
import type { OutboxJob } from '../types';
import { allJobs, hasUnknownJobs } from './outboxJobs';
import { hasOwnFile, orphanDirs } from './outboxRules';

const ROOT = files.join(files.documentFolder, 'outbox');
export const folderOf = (id: string): string => files.join(ROOT, id);
const isIn = (folder: string, uri: string) => uri.startsWith(`${folder}/`);

const endingOfFile = (uri: string) => endingOf(uri.replace(/[?#].*$/, '').replace(/^.*\//, ''));

/**
 * Copies or moves a file into the job's folder and returns its new address. If that fails, it returns the original
 * address, and the job uses that file.
 */
export async function keepFile(id: string, uri: string, name: string, how: 'copy' | 'move' = 'copy'): Promise<string> {
  if (isIn(folderOf(id), uri)) return uri;
  const copy = files.join(folderOf(id), `${name}.${endingOfFile(uri)}`);
  try {
    await withSpace(() => files[how](uri, copy));
    return copy;
  } catch (error) {
    // An earlier run of the app may have moved the file, but ended before it stored the new address.
    if (await files.info(copy).catch(() => null)) return copy;
    logFailure('Keeping a file to be sent', error);
    return uri;
  }
}

/**
 * Copies the chosen files, because the originals may be gone when the job runs. They are never moved, since the same
 * file may go to several chats.
 */
export async function keepOwnFiles(job: OutboxJob): Promise<void> {
  const { localUri, localThumb } = job.msg;
  if (!hasOwnFile(job) || !localUri) return;
  const kept = await keepFile(job.id, localUri, 'src');
  const thumb = localThumb && (await keepFile(job.id, localThumb, 'thumb'));
  job.msg = { ...job.msg, localUri: kept, ...(thumb && { localThumb: thumb }) };
}

export const removeFolder = (id: string): Promise<void> =>
  files.remove(folderOf(id)).catch((error) => logFailure('Removing the files of a message', error));

/** Moves a sent file to where the chat finds it without downloading it again. */
async function keepSent(uri: string | undefined, job: OutboxJob, name: string, path?: string) {
  if (!uri || !isIn(folderOf(job.id), uri)) return uri;
  const localName = `${name}.${endingOfFile(uri)}`;
  const target = files.join(files.cacheFolder, 'sent', localName);
  try {
    await files.move(uri, target);
    await keptSentFile(localName, await fileSize(target), path);
    return target;
  } catch {
    return undefined;
  }
}

/** Removes the job's folder after the message was sent, but keeps its files for the chat. */
export async function cleanUp(job: OutboxJob): Promise<void> {
  if (!hasOwnFile(job)) return;
  const { localUri, localThumb } = job.msg;
  job.msg = {
    ...job.msg,
    localUri: await keepSent(localUri, job, job.id, job.mediaPath),
    localThumb: await keepSent(localThumb, job, `${job.id}-thumb`, job.thumbPath),
  };
  await removeFolder(job.id);
}

/** Deletes the folders that no job needs. */
export async function sweepOrphans(): Promise<void> {
  const folders = (await files.list(ROOT)).filter(({ isFolder }) => isFolder).map(({ name }) => name);
  // A job is stored before its files are copied, so a folder without any stored job is unused. Jobs in other tabs or in
  // damaged data may still need theirs.
  if (!folders.length || (await hasUnknownJobs())) return;
  for (const id of orphanDirs(folders, allJobs())) await removeFolder(id);
}
