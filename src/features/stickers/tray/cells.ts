/** The contents of each tab of the tray. */
import { EMOJI_IDS, isSticker, WORD_IDS } from '../builtIn/table';
import type { Packs } from '../packs/packRules';
import { LIBRARY } from '../packs/recents';
import type { Sticker, StickerPack } from '../packs/types';

export type Cell =
  | { kind: 'builtIn'; id: string }
  /** A picture that is stored only on this device. */
  | { kind: 'file'; uri: string }
  | { kind: 'library'; sticker: Sticker; pack: StickerPack }
  /** Opens the screen for adding stickers: that of the pack, or the overview if there is no pack yet. */
  | { kind: 'add'; pack: string | null }
  /** Makes a sticker that is stored only on this device. */
  | { kind: 'make' };

export type TrayTab = 'recent' | 'saved' | 'packs' | 'builtin';
/** Takes the place of a pack id for stickers that are stored only on this device. */
export const PHONE_ONLY = 'phone';

export interface Shelf {
  packs: Packs;
  recent: readonly string[];
  phoneOnly: readonly string[];
  /** False if the chat only allows built-in stickers. */
  hasFiles: boolean;
}

const isFileUri = (entry: string) => /^(file|blob):/.test(entry);

const builtIn = (id: string): Cell => ({ kind: 'builtIn', id });
const file = (uri: string): Cell => ({ kind: 'file', uri });
const stickersOf = (pack: StickerPack): Cell[] => pack.stickers.map((sticker) => ({ kind: 'library', sticker, pack }));

export function recentCells({ packs, recent, hasFiles }: Shelf): Cell[] {
  const library = new Map(packs.flatMap(stickersOf).map((cell) => [cell.kind === 'library' && cell.sticker.id, cell]));
  return recent.flatMap((entry): Cell[] => {
    if (entry.startsWith(LIBRARY)) {
      const found = hasFiles && library.get(entry.slice(LIBRARY.length));
      return found ? [found] : [];
    }
    if (isFileUri(entry)) return hasFiles ? [file(entry)] : [];
    return isSticker(entry) ? [builtIn(entry)] : [];
  });
}

export const ownPacks = (packs: Packs): Packs => packs.filter(({ kind }) => kind === 'mine');

/** The open pack: the chosen one, or else the first. */
export function openPack({ packs, phoneOnly }: Shelf, chosen: string | null): StickerPack | typeof PHONE_ONLY | null {
  const own = ownPacks(packs);
  if (phoneOnly.length && (chosen === PHONE_ONLY || !own.length)) return PHONE_ONLY;
  return own.find(({ id }) => id === chosen) ?? own[0] ?? null;
}

export function packCells(shelf: Shelf, open: ReturnType<typeof openPack>): Cell[] {
  if (open === PHONE_ONLY) return shelf.phoneOnly.map(file);
  return open ? [...stickersOf(open), { kind: 'add', pack: open.id }] : [{ kind: 'add', pack: null }];
}

export const savedCells = ({ packs }: Shelf): Cell[] =>
  packs.filter(({ kind }) => kind === 'saved').flatMap(stickersOf);

export const builtInCells = (which: 'words' | 'emoji'): Cell[] =>
  (which === 'words' ? WORD_IDS : EMOJI_IDS).map(builtIn);

export function keyOfCell(cell: Cell): string {
  switch (cell.kind) {
    case 'builtIn':
      return cell.id;
    case 'file':
      return cell.uri;
    case 'library':
      return cell.sticker.id;
    case 'add':
    case 'make':
      return cell.kind;
  }
}
