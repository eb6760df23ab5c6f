/** Recently used stickers, and stickers that are stored only on this device. Both lists are kept per account. */
import { onListsDropped } from '@/foundation/stores/account';
import { parseList, readList as readAny } from '@/foundation/stores/accountList';
import { writePref } from '@/foundation/stores/prefs';
import { files } from '@/platform/files';

const RECENT = 'recentStickers';
const PHONE_ONLY = 'myStickers';

/** Prefix of entries for stickers from packs. All other entries are built-in ids or file URIs. */
export const LIBRARY = 'lib:';
const MOST_LIBRARY = 24;
const MOST_OTHERS = 16;
const MOST_PHONE_ONLY = 120;

const texts = (list: unknown[]) => list.filter((entry) => typeof entry === 'string');
const readList = (name: string): string[] => texts(readAny(name));

onListsDropped.add('stickers', async ({ myStickers }) => {
  const own = texts(parseList(myStickers)).filter((uri) => uri.startsWith(files.documentFolder));
  await Promise.all(own.map((uri) => files.remove(uri)));
});

export const recentStickerIds = (): string[] => readList(RECENT);
export const phoneOnlyStickers = (): string[] => readList(PHONE_ONLY);

const toFront = (name: string, entry: string, most: number) =>
  writePref(name, JSON.stringify([entry, ...readList(name).filter((other) => other !== entry)].slice(0, most)));

export const noteLibraryStickerUsed = (id: string): void => toFront(RECENT, LIBRARY + id, MOST_LIBRARY);
/** `id` is a built-in id, or the file URI of a sticker that is stored only on this device. */
export const noteStickerUsed = (id: string): void => toFront(RECENT, id, MOST_OTHERS);
export const notePhoneOnlySticker = (uri: string): void => toFront(PHONE_ONLY, uri, MOST_PHONE_ONLY);
