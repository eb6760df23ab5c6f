/** Checks GIF searches and their results, which contain URLs on third-party hosts. */
import { GIF_HOSTS } from '@/foundation/backend/settings';
import { cutText } from '@/foundation/text/cutText';

export interface GifItem {
  id: string;
  /** URL of the full animation. */
  url: string;
  preview_url: string;
  width: number;
  height: number;
  title?: string;
}

export interface GifPage {
  items: readonly GifItem[];
  /** Offset of the next page; null on the last one. */
  next: number | null;
}

export const LONGEST_SEARCH = 50;

export const searchText = (typed: string): string => cutText(typed.replace(/\s+/g, ' ').trim(), LONGEST_SEARCH);

/** "name#." matches this label with or without digits at its end. "*." matches a domain and all its subdomains. */
const hostPattern = (host: string) =>
  host
    .replace(/\./g, '\\.')
    .replace('#', '\\d*')
    .replace(/^\*\\\./, '(?:[a-z\\d-]+\\.)*');

export function gifHosts(hosts: readonly string[]): (address: unknown) => boolean {
  const allowed = new RegExp(`^(?:${hosts.map(hostPattern).join('|')})$`);
  return (address) => {
    try {
      const { protocol, hostname } = new URL(address as string);
      return protocol === 'https:' && allowed.test(hostname);
    } catch {
      return false;
    }
  };
}

export const allowedGifUrl = gifHosts(GIF_HOSTS);

function isGif(item: unknown): item is GifItem {
  const { id, url, preview_url, width, height } = { ...(item as Partial<GifItem>) };
  return typeof id === 'string' && allowedGifUrl(preview_url) && allowedGifUrl(url) && width! > 0 && height! > 0;
}

export const pageOf = ({ items, next }: { items?: unknown; next?: unknown }): GifPage => ({
  items: Array.isArray(items) ? items.filter(isGif) : [],
  next: typeof next === 'number' ? next : null,
});
