/** Stickers that were used last, and those that lie on this phone alone; both lists belong to the account. */
import { readPref, writePref } from '@/foundation/stores/prefs';

const RECENT = 'recentStickers';
const PHONE_ONLY = 'myStickers';

/** The entry of a sticker from a pack; the others are built-in ids and addresses of files. */
export const LIBRARY = 'lib:';
const MOST_LIBRARY = 24;
const MOST_OTHERS = 16;
const MOST_PHONE_ONLY = 120;

function readList(name: string): string[] {
  try {
    const list: unknown = JSON.parse(readPref(name, '[]'));
    return Array.isArray(list) ? list.filter((entry) => typeof entry === 'string') : [];
  } catch {
    return [];
  }
}

export const recentStickerIds = (): string[] => readList(RECENT);
export const phoneOnlyStickers = (): string[] => readList(PHONE_ONLY);

const toFront = (name: string, entry: string, most: number) =>
  writePref(name, JSON.stringify([entry, ...readList(name).filter((other) => other !== entry)].slice(0, most)));

export const noteLibraryStickerUsed = (id: string): void => toFront(RECENT, LIBRARY + id, MOST_LIBRARY);
/** A built-in sticker, or the file of one that lies on this phone alone. */
export const noteStickerUsed = (id: string): void => toFront(RECENT, id, MOST_OTHERS);
export const notePhoneOnlySticker = (uri: string): void => toFront(PHONE_ONLY, uri, MOST_PHONE_ONLY);
