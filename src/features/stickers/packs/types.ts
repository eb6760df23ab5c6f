/** Own stickers and their packs as the backend keeps them, and why one can't be made. */
export interface Sticker {
  id: string;
  pack: string;
  media_path: string;
  animated: boolean;
  emoji: string | null;
  /** Place in the pack, from 1. */
  pos: number;
  mime: string;
  /** Bytes of the picture; 0 when it was copied from somebody's shared pack. */
  size: number;
  /** The file's key, locked for its owner alone. */
  key_lock: string;
  /** The same key for whoever has the pack's link, while there is one. */
  share_key: string | null;
}

export interface StickerPack {
  id: string;
  name: string;
  /** The one that is "saved" collects stickers from chats. */
  kind: 'mine' | 'saved';
  shared: boolean;
  /** The key of the pack's link, locked for its owner alone. */
  share_lock: string | null;
  created_at: string;
  stickers: Sticker[];
}

export const MAX_PACKS = 20;
export const MAX_PER_PACK = 30;
export const STICKER_BUCKET = 'stickers';

export class StickerCapError extends Error {
  override name = 'StickerCapError';
  constructor(readonly which: 'packs' | 'stickers') {
    super(`${which} limit`);
  }
}

/** This device has no keys yet, so nothing can be locked or opened. */
export class NoKeysError extends Error {
  override name = 'NoKeysError';
  constructor() {
    super('no keys');
  }
}
