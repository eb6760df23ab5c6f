/** Uploads pictures of people, groups, channels and products, and those that belong to a report. All are small JPEG files. */
import { supabase } from '@/foundation/backend/backend';
import { newId } from '@/foundation/text/ids';
import { files } from '@/platform/files';

async function store(bucket: string, folder: string, file: string): Promise<string> {
  const path = `${folder}/${newId()}.jpg`;
  const bytes = await files.readBytes(file);
  const { error } = await supabase.storage.from(bucket).upload(path, bytes, {
    contentType: 'image/jpeg',
    // A new picture gets a new path, so browsers may cache each one for a year.
    cacheControl: '31536000',
  });
  if (error) throw error;
  return path;
}

/** `folder`: the type of the owner, which is a user, a group, a channel or a seller's product. */
export const uploadAvatar = (folder: 'u' | 'g' | 'c' | 'b', ownerId: string, photo: string): Promise<string> =>
  store('avatars', `${folder}/${ownerId}`, photo);

export const uploadReportPhoto = (userId: string, reportId: string, photo: string): Promise<string> =>
  store('report-evidence', `${userId}/${reportId}`, photo);

/** Failures are ignored, because an old picture that remains does no harm. */
export async function removeAvatar(path: string | null | undefined): Promise<void> {
  if (!path) return;
  await supabase.storage
    .from('avatars')
    .remove([path])
    .catch(() => {});
}
