import { statfsSync } from 'node:fs';

/**
 * Throws when the disk has less room than this. The embedded Postgres does not survive a full disk: it would hang for
 * good in the middle of a write, so the writes are refused while there is still room.
 */
export function needRoom(folder: string, megabytes: number) {
  const { bavail, bsize } = statfsSync(folder);
  if ((bavail * bsize) / 1e6 >= megabytes) return;
  const message = `The disk that holds ${folder} is full: it needs ${megabytes} MB of free space.`;
  throw Object.assign(new Error(message), { code: '53100' });
}
