/**
 * Removes the files of deleted messages. Only the storage service can do this, at the request of a user who has the
 * permission.
 */
import { supabase } from '@/foundation/backend/backend';
import { callProcedure } from '@/foundation/backend/procedure';
import { logFailure } from '@/foundation/errors';
import { CHAT_BUCKET } from './signedLinks';
import { allParts } from './upload';

type Entry = string | { path?: string; parts?: number };

const STATUS = 'status:';
const UNKNOWN_PARTS = 65;
const AT_ONCE = 500;

/** All object names that may belong to one entry. */
const trashNames = (path: string, parts = UNKNOWN_PARTS) => [...allParts(path, parts), `${path}.thumb`];

async function removeAll(bucket: string, names: string[]): Promise<boolean> {
  let isDone = true;
  for (let at = 0; at < names.length; at += AT_ONCE) {
    const { error } = await supabase.storage.from(bucket).remove(names.slice(at, at + AT_ONCE));
    if (error) isDone = false;
  }
  return isDone;
}

export async function cleanMediaTrash(): Promise<void> {
  try {
    const taken = (await callProcedure<Entry[] | null>('take_media_trash')) ?? [];
    const entries = taken.map((entry) => (typeof entry === 'string' ? { path: entry } : entry));
    const removed: string[] = [];
    for (const [bucket, prefix] of [
      [CHAT_BUCKET, ''],
      ['status-media', STATUS],
    ] as const) {
      const own = entries.filter(({ path }) => path && path.startsWith(STATUS) === (prefix === STATUS));
      const names = own.flatMap(({ path = '', parts }) => trashNames(path.slice(prefix.length), parts));
      if (names.length > 0 && (await removeAll(bucket, names))) removed.push(...own.map(({ path = '' }) => path));
    }
    if (removed.length > 0) await callProcedure('confirm_media_trash', { paths: removed });
  } catch (error) {
    // The backend returns these entries again next time.
    logFailure('Clearing deleted media', error);
  }
}
