import { isShareKey } from '@/keys/stickerKeys';

interface PackLink {
  id: string;
  /** The key that decrypts the pack's stickers. */
  k: string;
}

const START = 'ruzuvavi://sticker-pack/';
const LINK = new RegExp(`${START}([0-9a-f]{8}(?:-[0-9a-f]{4}){3}-[0-9a-f]{12})\\?k=([\\w-]{43})`, 'i');

export const packLink = (id: string, shareKey: string): string => `${START}${id}?k=${shareKey}`;

/** Returns the first pack link in a text. */
export function parsePackLink(text: string | null | undefined): PackLink | null {
  const [, id, k] = LINK.exec(text ?? '') ?? [];
  return id && k && isShareKey(k) ? { id: id.toLowerCase(), k } : null;
}
