/** The picture of a group: choosing it, and bringing it to everybody. */
import { showAlert } from '@/foundation/alerts';
import type { Dictionary } from '@/i18n/en';
import { choosePhoto } from '@/media/choosePhoto';
import { removeAvatar, uploadAvatar } from '@/media/photoUpload';
import { AVATAR_SIDE, type MediaFrom } from '@/media/pick';
import { setGroupPhoto } from '@/messaging/chatService';

/** Null when none was chosen. */
export const chooseGroupPhoto = async (from: MediaFrom, t: Dictionary): Promise<string | null> =>
  (await choosePhoto(from, t, AVATAR_SIDE))?.uri ?? null;

/** `old`: where the one before it is stored. */
export async function changeGroupPhoto(conv: string, photo: string | null, old: string | null): Promise<void> {
  await setGroupPhoto(conv, photo && (await uploadAvatar('g', conv, photo)));
  await removeAvatar(old);
}

/** For a group that has just been made: nobody waits for its photo. One that could not be sent can be tried again. */
export async function sendGroupPhoto(conv: string, photo: string, t: Dictionary): Promise<void> {
  try {
    await changeGroupPhoto(conv, photo, null);
  } catch {
    showAlert(t.groupPhoto, t.actionFailed, [
      { text: t.cancel, style: 'cancel' },
      { text: t.retry, onPress: () => sendGroupPhoto(conv, photo, t) },
    ]);
  }
}
