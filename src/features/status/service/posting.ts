/** Posts statuses, encrypted for their audience, and deletes them. */
import { supabase } from '@/foundation/backend/backend';
import { callProcedure } from '@/foundation/backend/procedure';
import { withTimeout } from '@/foundation/errors';
import { newId } from '@/foundation/text/ids';
import { contextOf, lockForPeople } from '@/keys/envelopes';
import { myRing, watchSignIn } from '@/keys/ringStore';
import { canLockFiles, canSplitFiles, checkSend, MediaTooBigError, mediaLimits } from '@/media/limits';
import { keptSentFile } from '@/media/mediaSource';
import { lockForUpload, preparePhoto, prepareVideo } from '@/media/prepare';
import { allParts, fileSize, type UploadPlan, uploadFileParts } from '@/media/upload';
import { queueUnpost } from '@/messaging/actionQueue';
import { files } from '@/platform/files';
import { interactionRules } from './interaction';
import { extOf, STATUS_BUCKET } from './reading';
import type { StatusContent, StatusKind, StatusMedium } from './types';

const ROWS_PER_INSERT = 500;
const LONGEST_REMOVAL_MS = 5000;

async function prepare(kind: StatusKind, { uri, width, height, ...rest }: StatusMedium, isVoice: boolean) {
  if (kind === 'image') {
    const photo = await preparePhoto({ kind, uri, width, height });
    return { ...rest, uri: photo.uri, width: photo.width ?? 0, height: photo.height ?? 0 };
  }
  return { ...rest, uri: isVoice ? uri : (await prepareVideo(uri, width, height)).uri, width, height };
}

async function upload(
  folder: string,
  userId: string,
  kind: 'image' | 'video',
  uri: string,
  onPlan: (plan: UploadPlan) => void,
  onProgress?: (done: number) => void,
): Promise<StatusContent> {
  const locked = canLockFiles() ? await lockForUpload(uri, folder) : undefined;
  const { parts } = await uploadFileParts(userId, locked?.uri ?? uri, kind === 'video' ? 'video/mp4' : 'image/jpeg', {
    locked: !!locked,
    bucket: STATUS_BUCKET,
    workDir: files.join(folder, 'parts'),
    onPlan,
    onProgress,
  });
  return { ...(locked && { fk: locked.key }), ...(parts > 1 && { parts }) };
}

async function addAudience(statusId: string, audience: readonly string[]): Promise<void> {
  const rows = [...new Set(audience)].map((user_id) => ({ status_id: statusId, user_id }));
  for (let at = 0; at < rows.length; at += ROWS_PER_INSERT) {
    await supabase
      .from('status_audience')
      .insert(rows.slice(at, at + ROWS_PER_INSERT))
      .throwOnError();
  }
}

/** Caches the posted file, so that the poster can view the status without downloading it. */
async function cachePostedFile(uri: string, ending: string, path: string): Promise<void> {
  const name = `${newId()}.${ending}`;
  const copy = files.join(files.cacheFolder, 'sent', name);
  await files.copy(uri, copy);
  await keptSentFile(name, await fileSize(copy), path);
}

/**
 * Posts a status and resolves to its id. `audience` comes from `personalAudience` or `groupAudience`. Rejects with a
 * `MediaTooBigError` if the file exceeds a limit. After any failure, nothing stays on the backend.
 */
export async function postStatus(
  kind: StatusKind,
  content: StatusContent,
  audience: readonly string[],
  medium?: StatusMedium,
  onProgress?: (done: number) => void,
  groupId?: string,
  id = newId(),
): Promise<string> {
  const userId = myRing()?.userId;
  if (!userId) throw new Error('no keys');
  const { signal, isOver } = watchSignIn(userId);
  const folder = files.join(files.cacheFolder, 'status-up', id);
  const whole = { ...content, ...(!groupId && interactionRules()) };
  let plan: UploadPlan | undefined;
  let isSent = false;
  let file = '';
  try {
    if (medium && kind !== 'text') {
      const { uri, width, height, durationMs } = await prepare(kind, medium, !!content.au);
      file = uri;
      const bytes = await fileSize(uri);
      const refusal = checkSend({ kind, bytes, canSplit: canSplitFiles(), prepared: true }, mediaLimits());
      if (refusal) throw new MediaTooBigError(refusal);
      const notePlan = (next: UploadPlan) => {
        plan = next;
      };
      const stored = await upload(folder, userId, kind, uri, notePlan, onProgress);
      Object.assign(whole, stored, { w: width, h: height }, durationMs !== undefined && { ms: durationMs });
    }
    const { text = '', ...rest } = whole;
    // The kind and the path, so that the backend can't show the text below another picture.
    const sealed = { b: text, m: rest, k: kind, p: plan?.path ?? null };
    const body = await lockForPeople(audience, contextOf('status', id), sealed);
    if (!body || isOver()) throw new Error('cannot lock');
    isSent = true;
    await supabase
      .from('statuses')
      .insert({ id, kind, body, media_path: plan?.path ?? null, ...(groupId && { group_id: groupId }) })
      .abortSignal(signal)
      .throwOnError();
    await addAudience(id, audience);
    if (plan) await cachePostedFile(file, extOf(kind, content), plan.path).catch(() => {});
    return id;
  } catch (error) {
    // Also after a failed insert, because perhaps only its response was lost. The queue waits for the network, but
    // sign-out clears it.
    if (isSent) await (isOver() ? deleteStatus : queueUnpost)(id).catch(() => {});
    if (plan) {
      const removal = supabase.storage.from(STATUS_BUCKET).remove(allParts(plan.path, plan.parts));
      // The network that swallowed the upload would swallow this too, and the user waits to hear of the failure.
      await withTimeout(removal, LONGEST_REMOVAL_MS).catch(() => {});
    }
    throw error;
  } finally {
    await files.remove(folder).catch(() => {});
    if (file && file !== medium?.uri) await files.remove(file).catch(() => {});
  }
}

/** The backend deletes the status's file. */
export async function deleteStatus(statusId: string): Promise<void> {
  await supabase.from('statuses').delete().eq('id', statusId).throwOnError();
}

/**
 * Pins one of the user's own statuses as a moment: for some days, forever
 * with -1, or no longer with 0. Resolves to the time at which it ends.
 */
export const pinStatus = (statusId: string, days: number): Promise<string | null> =>
  callProcedure('pin_status', { sid: statusId, days });
