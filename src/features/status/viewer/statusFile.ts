import { MediaGoneError } from '@/media/signedLinks';
import { files } from '@/platform/files';
import { extOf, type StatusItem, statusMedia } from '../service';

export const fileName = ({ id, kind, content }: StatusItem) => `ruzuvavi-${id}.${extOf(kind, content)}`;

export function mimeOf({ kind, content }: StatusItem): string {
  if (content?.au) return 'audio/mp4';
  return kind === 'video' ? 'video/mp4' : 'image/jpeg';
}

/** Resolves to the photo, video or recording as a local file. Unencrypted files must be downloaded first. */
export async function statusFile(item: StatusItem): Promise<string> {
  const source = await statusMedia(item);
  if (!/^https?:/.test(source)) return source;
  const copy = files.join(files.cacheFolder, 'shared-media', fileName(item));
  if ((await files.info(copy))?.size) return copy;
  const { status, size } = await files.download(source, copy);
  if (status === 404) throw new MediaGoneError();
  if (!size) throw new Error(`download failed (${status})`);
  return copy;
}
