/** Stores the wallpaper of each chat and the default: a theme colour or one of the user's photos. */
import { createChatChoice } from '@/foundation/stores/chatChoice';
import { files } from '@/platform/files';

export const WALLPAPERS_KEY = 'ruzuvavi.wallpapers';
const PHOTO = 'photo:';
const PLAIN = 'plain';

const choice = createChatChoice<string>(WALLPAPERS_KEY, PLAIN, (value): value is string => value !== '');

/** A theme colour's name, or a value from which `photoOf` reads the photo's path. */
export const wallpaperFor = choice.of;
export const useWallpaper = choice.use;

/** Path of the wallpaper's photo, null for a colour. */
export const photoOf = (wallpaper: string): string | null =>
  wallpaper.startsWith(PHOTO) ? wallpaper.slice(PHOTO.length) : null;

const folder = () => files.join(files.documentFolder, 'wallpapers');

/** Sets the wallpaper of one chat, or the default for all. Null removes it. */
export async function setWallpaper(wallpaper: string | null, conv?: string): Promise<void> {
  const inUse = () => new Set([choice.all().default, ...Object.values(choice.all().chats)].map(photoOf));
  const before = inUse();
  await choice.set(wallpaper, conv);
  const now = inUse();
  for (const photo of before) {
    if (photo?.startsWith(folder()) && !now.has(photo)) files.remove(photo).catch(() => {});
  }
}

/** Copies a picked photo and returns its wallpaper value. The system may delete the original from its cache. */
export async function keepPhoto(photo: string): Promise<string> {
  const copy = files.join(folder(), `${Date.now()}.jpg`);
  return files.copy(photo, copy).then(
    () => PHOTO + copy,
    () => PHOTO + photo,
  );
}

/** The stored choices without photos, which other devices don't have. Null when they can't be parsed. */
export function withoutPhotos(stored: unknown): string | null {
  try {
    const { default: general, chats } = JSON.parse(String(stored));
    const isThere = (value: unknown): value is string => typeof value === 'string' && !!value && !photoOf(value);
    return JSON.stringify({
      default: isThere(general) ? general : PLAIN,
      chats: Object.fromEntries(Object.entries(chats ?? {}).filter(([, value]) => isThere(value))),
    });
  } catch {
    return null;
  }
}
