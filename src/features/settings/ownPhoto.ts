/** Changes the user's profile photo. The old file is deleted last, so the profile never points to a missing one. */
import { ensurePermission } from '@/foundation/ui/permissions';
import type { Dictionary } from '@/i18n/en';
import { removeAvatar, uploadAvatar } from '@/media/photoUpload';
import { AVATAR_SIDE, type MediaFrom, pickPhoto } from '@/media/pick';
import type { MySettings } from '@/messaging/chatService';

type Update = (patch: Partial<MySettings>) => Promise<boolean>;

/** Resolves to true also when the user cancels. Rejects when picking or uploading fails. */
export async function chooseOwnPhoto(
  from: MediaFrom,
  uid: string,
  old: string | null | undefined,
  update: Update,
  t: Dictionary,
): Promise<boolean> {
  if (!(await ensurePermission(from === 'camera' ? 'camera' : 'photos', t))) return true;
  const photo = await pickPhoto(from, AVATAR_SIDE);
  if (photo === 'cancelled') return true;
  const path = await uploadAvatar('u', uid, photo.uri);
  if (!(await update({ avatar_path: path }))) return false;
  await removeAvatar(old);
  return true;
}

export async function removeOwnPhoto(old: string, update: Update): Promise<boolean> {
  if (!(await update({ avatar_path: null }))) return false;
  await removeAvatar(old);
  return true;
}
