/** Changes to the list of packs. Each one is idempotent, because a reload may already contain it. */
import { type Sticker, StickerCapError, type StickerPack } from './types';

export type Packs = readonly StickerPack[];

const byPlace = (a: Sticker, b: Sticker) => a.pos - b.pos;

/** The saved pack comes first, then the others by creation time. */
export const sortPacks = (packs: Packs): Packs =>
  packs
    .map((pack) => ({ ...pack, stickers: [...pack.stickers].sort(byPlace) }))
    .sort((a, b) => {
      if (a.kind !== b.kind) return a.kind === 'saved' ? -1 : 1;
      return a.created_at < b.created_at ? -1 : Number(a.created_at > b.created_at);
    });

export interface HeldPacks {
  /** User id of the owner. */
  u: string;
  packs: Packs;
}

export function parseHeld(text: string): HeldPacks | null {
  try {
    const held = JSON.parse(text) as HeldPacks | null;
    return typeof held?.u === 'string' && Array.isArray(held.packs)
      ? { u: held.u, packs: sortPacks(held.packs) }
      : null;
  } catch {
    return null;
  }
}

export const withPack = (packs: Packs, pack: StickerPack): Packs => [...packs.filter(({ id }) => id !== pack.id), pack];

export const changePack = (packs: Packs, id: string, change: (pack: StickerPack) => Partial<StickerPack>): Packs =>
  packs.map((pack) => (pack.id === id ? { ...pack, ...change(pack) } : pack));

export const withSticker = (packs: Packs, sticker: Sticker): Packs =>
  changePack(packs, sticker.pack, ({ stickers }) => ({
    stickers: [...stickers.filter(({ id }) => id !== sticker.id), sticker],
  }));

export type Places = ReadonlyMap<string, number>;

export const placesOf = ({ stickers }: StickerPack): Places => new Map(stickers.map(({ id, pos }) => [id, pos]));

export const withPlaces = (packs: Packs, id: string, places: Places): Packs =>
  changePack(packs, id, ({ stickers }) => ({
    stickers: stickers.map((sticker) => ({ ...sticker, pos: places.get(sticker.id) ?? sticker.pos })),
  }));

/** The new order of a pack's stickers. Stickers missing in `ids` follow in their old order. */
export const newPlaces = (pack: StickerPack, ids: readonly string[]): Places =>
  new Map(
    pack.stickers.map(({ id, pos }) => {
      const at = ids.indexOf(id);
      return [id, at < 0 ? pos + 1000 : at + 1];
    }),
  );

/** The order after one sticker was moved to another place, counted from 0. */
export function moved(ids: readonly string[], id: string, to: number): string[] {
  const others = ids.filter((other) => other !== id);
  const at = Math.min(Math.max(0, to), others.length);
  return [...others.slice(0, at), id, ...others.slice(at)];
}

/** The backend reports a reached limit only in the text of its error. */
export function capOr(error: unknown, which: StickerCapError['which']): Error {
  const { message, hint } = { ...(error as { message?: unknown; hint?: unknown }) };
  const said = [error instanceof Error ? error.message : message, hint].filter(Boolean).join(' ').trim();
  if (/limit reached|stickers_cap|stickers_pack_cap/i.test(said)) return new StickerCapError(which);
  return error instanceof Error ? error : new Error(said || 'failed');
}
