import { statfsSync } from 'node:fs';

/**
 * Throws if the disk has less free space than this. The embedded Postgres does not survive a full disk: it would hang
 * in the middle of a write. So writes are refused while there is still space.
 */
export function requireFreeSpace(folder: string, megabytes: number) {
  const { bavail, bsize } = statfsSync(folder);
  if ((bavail * bsize) / 1e6 >= megabytes) return;
  const message = `The disk that holds ${folder} is full: it needs ${megabytes} MB of free space.`;
  throw Object.assign(new Error(message), { code: '53100' });
}

/** The message for clients. It leaves out the folder. */
export const DISK_FULL = "The server's disk is full";

/** Whether a write failed because the disk is full. */
export const isDiskFull = (error: unknown): boolean => ['53100', 'ENOSPC'].includes((error as { code: string }).code);
