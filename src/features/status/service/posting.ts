/** Brings a status to its audience, locked for them alone, and takes it back. */
import { supabase } from '@/foundation/backend/backend';
import { callProcedure } from '@/foundation/backend/procedure';
import { newId } from '@/foundation/text/ids';
import { contextOf, lockForPeople } from '@/keys/envelopes';
import { myRing, watchSignIn } from '@/keys/ringStore';
import { canLockFiles, canSplitFiles, checkSend, MediaTooBigError, mediaLimits } from '@/media/limits';
import { keptSentFile } from '@/media/mediaSource';
import { lockForUpload, preparePhoto, prepareVideo } from '@/media/prepare';
import { allParts, fileSize, type UploadPlan, uploadFileParts } from '@/media/upload';
import { files } from '@/platform/files';
import { interactionRules } from './interaction';
import { extOf, STATUS_BUCKET } from './reading';
import type { StatusContent, StatusKind, StatusMedium } from './types';

const AT_ONCE = 500;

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
  for (let at = 0; at < rows.length; at += AT_ONCE) {
    await supabase
      .from('status_audience')
      .insert(rows.slice(at, at + AT_ONCE))
      .throwOnError();
  }
}

/** The poster looks at it first, and need not download it for that. */
async function keepOwn(uri: string, ending: string, path: string): Promise<void> {
  const name = `${newId()}.${ending}`;
  const copy = files.join(files.cacheFolder, 'sent', name);
  await files.copy(uri, copy);
  await keptSentFile(name, await fileSize(copy), path);
}

/**
 * Gives the new status's id. `audience`: see `personalAudience` and `groupAudience`. Rejects with a `MediaTooBigError` when
 * the medium is refused; nothing is left behind then, nor after any other failure.
 */
export async function postStatus(
  kind: StatusKind,
  content: StatusContent,
  audience: readonly string[],
  medium?: StatusMedium,
  onProgress?: (done: number) => void,
  groupId?: string,
): Promise<string> {
  const userId = myRing()?.userId;
  if (!userId) throw new Error('no keys');
  const { signal, isOver } = watchSignIn(userId);
  const id = newId();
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
    const body = await lockForPeople(audience, contextOf('status', id), { b: text, m: rest });
    if (!body || isOver()) throw new Error('cannot lock');
    isSent = true;
    await supabase
      .from('statuses')
      .insert({ id, kind, body, media_path: plan?.path ?? null, ...(groupId && { group_id: groupId }) })
      .abortSignal(signal)
      .throwOnError();
    await addAudience(id, audience);
    if (plan) await keepOwn(file, extOf(kind, content), plan.path).catch(() => {});
    return id;
  } catch (error) {
    // Also when the insert failed: perhaps only its answer was lost.
    if (isSent) await deleteStatus(id).catch(() => {});
    if (plan) {
      const names = allParts(plan.path, plan.parts);
      await supabase.storage
        .from(STATUS_BUCKET)
        .remove(names)
        .catch(() => {});
    }
    throw error;
  } finally {
    await files.remove(folder).catch(() => {});
    if (file && file !== medium?.uri) await files.remove(file).catch(() => {});
  }
}

/** Its file is cleared by the backend. */
export async function deleteStatus(statusId: string): Promise<void> {
  await supabase.from('statuses').delete().eq('id', statusId).throwOnError();
}

/** Keeps one of the user's own as a moment: for some days, for ever with -1, no longer with 0. Gives the time it ends. */
export const pinStatus = (statusId: string, days: number): Promise<string | null> =>
  callProcedure('pin_status', { sid: statusId, days });
