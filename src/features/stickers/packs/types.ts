/** The user's own stickers and packs as the backend stores them, and the errors when creating them. */
export interface Sticker {
  id: string;
  pack: string;
  media_path: string;
  animated: boolean;
  emoji: string | null;
  /** Position in the pack, from 1. */
  pos: number;
  mime: string;
  /** Size of the picture in bytes. 0 if it was copied from a shared pack. */
  size: number;
  /** The file's key, encrypted for the owner alone. */
  key_lock: string;
  /** The file's key, encrypted with the key of the pack's link. Null while the pack is not shared. */
  share_key: string | null;
}

export interface StickerPack {
  id: string;
  name: string;
  /** The "saved" pack collects stickers from chats. */
  kind: 'mine' | 'saved';
  shared: boolean;
  /** The key of the pack's link, encrypted for the owner alone. */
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

/** This device has no encryption keys yet. */
export class NoKeysError extends Error {
  override name = 'NoKeysError';
  constructor() {
    super('no keys');
  }
}

/** The pack was deleted, perhaps on another device. */
export class PackGoneError extends Error {
  override name = 'PackGoneError';
  constructor() {
    super('pack gone');
  }
}
