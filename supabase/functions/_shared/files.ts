import { ask, service } from './clients.ts';

/** Deletes the files that a procedure lists, until the list is empty. */
export async function removeFiles(procedure: string, args: Record<string, unknown> = {}): Promise<void> {
  for (;;) {
    const files = await ask<{ bucket: string; paths: string[] }[]>(procedure, args);
    if (files.length === 0) return;
    for (const { bucket, paths } of files) {
      const removed = await service().storage.from(bucket).remove(paths);
      if (removed.error) throw new Error(`files in ${bucket}: ${removed.error.message}`);
      if (removed.data.length === 0) throw new Error(`files in ${bucket} stay`);
    }
  }
}
