/** Saves a photo or video to the phone's gallery, or shares it with another app. */
import { attempt, showAlert } from '@/foundation/alerts';
import type { Dictionary } from '@/i18n/en';
import { isMediaGone } from '@/media/signedLinks';
import type { Message } from '@/messaging/types';
import { sharing } from '@/platform/sharing';
import { localCopy, photoOf } from './mediaFiles';

function typeOf({ kind, meta }: Message): { ext: string; mime: string } {
  if (kind === 'video') return { ext: 'mp4', mime: 'video/mp4' };
  return meta?.gif ? { ext: 'gif', mime: 'image/gif' } : { ext: 'jpg', mime: 'image/jpeg' };
}

/** Gives the photo or video as a file on this device. */
function localFile(message: Message): Promise<string> {
  const { ext } = typeOf(message);
  return localCopy({ ...photoOf(message), ext }, 'shared-media', `ruzuvavi-${message.id}.${ext}`);
}

async function take(
  message: Message,
  t: Dictionary,
  use: (file: string, what: { name: string; mime: string }) => unknown,
) {
  const { ext, mime } = typeOf(message);
  await attempt(
    t,
    async () => use(await localFile(message), { name: `ruzuvavi-${message.id}.${ext}`, mime }),
    (error) => isMediaGone(error) && t.mediaGone,
  );
}

export const saveToGallery = (message: Message, t: Dictionary): Promise<void> =>
  take(message, t, async (file, what) => {
    const end = await sharing.saveToGallery(file, what);
    if (end === 'refused') showAlert('', t.permTitle);
    else if (end === 'saved') showAlert('', message.kind === 'video' ? t.videoSaved : t.photoSaved);
  });

export const shareMedia = (message: Message, t: Dictionary): Promise<void> => take(message, t, sharing.share);
