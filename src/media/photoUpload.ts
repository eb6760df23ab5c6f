/** Pictures of people, groups, channels and products, and those that go with a report. All are small JPEG files. */
import { supabase } from '@/foundation/backend/backend';
import { newId } from '@/foundation/text/ids';
import { files } from '@/platform/files';

async function store(bucket: string, folder: string, file: string): Promise<string> {
  const path = `${folder}/${newId()}.jpg`;
  const bytes = await files.readBytes(file);
  const { error } = await supabase.storage.from(bucket).upload(path, bytes, {
    contentType: 'image/jpeg',
    // A new picture gets a new path, so a browser may keep the old one for a year.
    cacheControl: '31536000',
  });
  if (error) throw error;
  return path;
}

/** The letter stands for whose picture it is: a user's, a group's, a channel's, or one of a seller's products. */
export const uploadAvatar = (folder: 'u' | 'g' | 'c' | 'b', ownerId: string, photo: string): Promise<string> =>
  store('avatars', `${folder}/${ownerId}`, photo);

export const uploadReportPhoto = (userId: string, reportId: string, photo: string): Promise<string> =>
  store('report-evidence', `${userId}/${reportId}`, photo);

/** An old picture that stays behind harms nobody. */
export async function removeAvatar(path: string | null | undefined): Promise<void> {
  if (!path) return;
  await supabase.storage
    .from('avatars')
    .remove([path])
    .catch(() => {});
}
