/** Finds links in texts, and loads the preview of a message's first link. */
// Streams the response on phones too, so that a long page needn't load completely.
import { fetch } from 'expo/fetch';
import { concat, fromUtf8 } from '@/foundation/text/bytes';
import { cutText } from '@/foundation/text/cutText';

export interface LinkPreview {
  url: string;
  title: string;
  description?: string;
  image?: string;
  site: string;
}

/** How long a message waits for its preview. */
export const PREVIEW_TIMEOUT_MS = 1500;

const TAIL = String.raw`[^\s<>"']+[^\s<>"'.,;:!?)\]]`;
const URL_RE = new RegExp(String.raw`\bhttps?://${TAIL}`, 'i');
const LINKS = new RegExp(String.raw`\b(?:https?://|ruzuvavi://|www\.)${TAIL}`, 'gi');

export const firstUrl = (text: string): string | null => URL_RE.exec(text)?.[0] ?? null;

interface TextPiece {
  text: string;
  /** Set when the piece is a link. */
  url?: string;
}

/** Splits a text into plain pieces and links. */
export function splitLinks(text: string): TextPiece[] {
  const pieces: TextPiece[] = [];
  let end = 0;
  for (const match of text.matchAll(LINKS)) {
    const [link] = match;
    if (match.index > end) pieces.push({ text: text.slice(end, match.index) });
    pieces.push({ text: link, url: /^www/i.test(link) ? `https://${link}` : link });
    end = match.index + link.length;
  }
  if (end < text.length) pieces.push({ text: text.slice(end) });
  return pieces;
}

/** Maximum number of bytes to read of a page. Its head, which has the preview, comes first. */
const HEAD_BYTES = 65_536;

const HEADERS = { 'User-Agent': 'Mozilla/5.0 (Linux; Android 14) RuzuvaviLinkPreview', Accept: 'text/html' };

/** Never rejects. Null when the page gives no preview in time. */
export async function fetchPreview(url: string, limit = PREVIEW_TIMEOUT_MS): Promise<LinkPreview | null> {
  const controller = new AbortController();
  const timer = setTimeout(() => controller.abort(), limit);
  try {
    const response = await fetch(url, { headers: HEADERS, signal: controller.signal });
    if (response.ok && response.headers.get('content-type')?.includes('html')) {
      return previewOf(await headOf(response), url);
    }
    controller.abort();
    return null;
  } catch {
    return null;
  } finally {
    clearTimeout(timer);
  }
}

async function headOf(response: Response): Promise<string> {
  if (!response.body) return '';
  const reader = response.body.getReader();
  const parts: Uint8Array[] = [];
  for (let size = 0; size < HEAD_BYTES; ) {
    const { done, value } = await reader.read();
    if (done) break;
    parts.push(value);
    size += value.length;
  }
  reader.cancel().catch(() => {});
  return fromUtf8(concat(...parts).subarray(0, HEAD_BYTES));
}

function previewOf(head: string, url: string): LinkPreview | null {
  const metas = metasOf(head);
  const meta = (...names: string[]): string | undefined => {
    for (const name of names) {
      const found = metas.find((tag) => tag.names.includes(name));
      if (found) return decode(found.content);
    }
  };
  const title = meta('og:title', 'twitter:title') ?? decode(/<title[^<>]*>([^<]+)<\/title/i.exec(head)?.[1] ?? '');
  if (!title) return null;
  const description = meta('og:description', 'twitter:description', 'description');
  const image = addressOf(meta('og:image', 'twitter:image', 'og:image:url'), url);
  return {
    url,
    title: cutText(title, 200),
    ...(description && { description: cutText(description, 300) }),
    ...(image.startsWith('https://') && { image }),
    site: cutText(meta('og:site_name') || new URL(url).hostname.replace(/^www\./, ''), 80),
  };
}

interface Meta {
  names: string[];
  content: string;
}

/** Splits the page into tags before it searches them, so that a malicious page can't cause slow regex backtracking. */
function metasOf(head: string): Meta[] {
  return head
    .split(/<meta\s/i)
    .slice(1)
    .map((rest) => {
      const [tag] = /^(?:[^"'>]|"[^"]*"|'[^']*')*/.exec(rest)!;
      const found: Meta = { names: [], content: '' };
      for (const [, name, a, b] of tag.matchAll(/\b(property|name|content)\s*=\s*(?:"([^"]*)"|'([^']*)')/gi)) {
        const value = a ?? b ?? '';
        if (name!.toLowerCase() === 'content') found.content = value;
        else found.names.push(value.toLowerCase());
      }
      return found;
    })
    .filter(({ content }) => content);
}

const ENTITIES: Record<string, string> = { amp: '&', quot: '"', apos: "'", lt: '<', gt: '>' };

/** Decodes HTML entities. The database rejects control characters and lone surrogates. */
const decode = (text: string): string =>
  text
    .replace(/&(?:(amp|quot|apos|lt|gt)|#(\d{1,7}));/g, (whole, name?: string, number?: string) => {
      if (name) return ENTITIES[name]!;
      const code = Number(number);
      return code > 0x10ffff || (code >= 0xd800 && code <= 0xdfff) ? whole : String.fromCodePoint(code);
    })
    // biome-ignore lint/suspicious/noControlCharactersInRegex: the regex removes control characters.
    .replace(/[\u0000-\u001f]+/g, ' ')
    .trim();

function addressOf(address: string | undefined, page: string): string {
  try {
    return address ? new URL(address, page).href : '';
  } catch {
    return '';
  }
}
