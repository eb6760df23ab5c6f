/** Chooses and changes the photo of a group. */
import type { Dictionary } from '@/i18n/en';
import { choosePhoto } from '@/media/choosePhoto';
import { removeAvatar, uploadAvatar } from '@/media/photoUpload';
import { AVATAR_SIDE, type MediaFrom } from '@/media/pick';
import { setGroupPhoto } from '@/messaging/chatService';

/** Null if the user chose none. */
export const chooseGroupPhoto = async (from: MediaFrom, t: Dictionary): Promise<string | null> =>
  (await choosePhoto(from, t, AVATAR_SIDE))?.uri ?? null;

/** `old` is the storage path of the previous photo, which is deleted. */
export async function changeGroupPhoto(conv: string, photo: string | null, old: string | null): Promise<void> {
  await setGroupPhoto(conv, photo && (await uploadAvatar('g', conv, photo)));
  await removeAvatar(old);
}
