/**
 * GIF search for signed-in users. GIF_PROVIDER names the provider ("giphy" or "klipy") and GIF_KEY holds the key. Without
 * a key, the function reports that it is not configured. The provider learns the search words, but not who is searching.
 */
import { field, handler, Refusal } from '../_shared/answers.ts';
import { caller } from '../_shared/clients.ts';
import { env } from '../_shared/env.ts';

interface Search {
  /** Empty for the GIFs that are popular now. */
  words: string;
  offset: number;
  lang: string;
  /** Prefers small files, to save mobile data. */
  small: boolean;
}

interface Picture {
  url?: string;
  width?: string | number;
  height?: string | number;
}

interface Gif {
  id: string;
  url: string;
  preview_url: string;
  width: number;
  height: number;
  title: string;
}

type Page = { items: (Gif | null)[]; next: number | null };

const PAGE = 24;

/** Failed requests are logged without their URL, because it contains the key. */
async function get<T>(base: string, path: string, query: Record<string, string | number>): Promise<T> {
  const address = `${env('GIF_URL') ?? base}${path}?${new URLSearchParams(query as Record<string, string>)}`;
  const response = await fetch(address, { signal: AbortSignal.timeout(10_000) }).catch(() => null);
  if (response?.ok) {
    const answer = await response.json().catch(() => null);
    if (answer) return answer as T;
  }
  await response?.body?.cancel().catch(() => {});
  if (response?.status === 429) throw new Refusal(429, 'limit');
  console.error(`the GIF provider answered ${response?.status ?? 'nothing'}`);
  throw new Refusal(502, 'failed');
}

function gif(id: string | number, title: string | undefined, full?: Picture, preview?: Picture): Gif | null {
  const sent = full?.url ? full : preview;
  if (!sent?.url) return null;
  const [width, height] = [Number(sent.width), Number(sent.height)];
  return { id: String(id), url: sent.url, preview_url: preview?.url || sent.url, width, height, title: title ?? '' };
}

async function giphy(key: string, { words, offset, lang, small }: Search): Promise<Page> {
  interface Answer {
    data: { id: string; title?: string; images: Record<string, Picture> }[];
    pagination?: { total_count?: number };
  }
  const paging = { api_key: key, limit: PAGE, offset, rating: 'pg' };
  const { data, pagination } = await (words
    ? get<Answer>('https://api.giphy.com', '/v1/gifs/search', { ...paging, q: words, lang })
    : get<Answer>('https://api.giphy.com', '/v1/gifs/trending', paging));
  const next = offset + data.length;
  const isLast = data.length === 0 || next >= (pagination?.total_count ?? Infinity) || (!words && next > 499);
  const [full, preview] = small ? ['fixed_width', 'fixed_width_small'] : ['downsized', 'fixed_width'];
  return {
    items: data.map(({ id, title, images }) => gif(id, title, images[full!], images[preview!])),
    next: isLast ? null : next,
  };
}

async function klipy(key: string, { words, offset, small }: Search): Promise<Page> {
  interface Answer {
    data: {
      data: { id: number; title?: string; type: string; file?: Record<string, { gif?: Picture }> }[];
      has_next?: boolean;
    };
  }
  // This provider has page numbers instead of offsets, so the offset that the app sends back is a number of pages.
  const path = `/api/v1/${encodeURIComponent(key)}/gifs/${words ? 'search' : 'trending'}`;
  const query = { page: offset + 1, per_page: PAGE, content_filter: 'medium', ...(words && { q: words }) };
  const { data: page } = await get<Answer>('https://api.klipy.com', path, query);
  const [full, preview] = small ? ['sm', 'xs'] : ['md', 'sm'];
  return {
    // The other entries are advertisements.
    items: page.data
      .filter(({ type }) => type === 'gif')
      .map(({ id, title, file }) => gif(id, title, file?.[full!]?.gif, file?.[preview!]?.gif)),
    next: page.has_next ? offset + 1 : null,
  };
}

export default handler(async (body, req) => {
  const action = field(body, 'action', /^(ping|search|trending)$/);
  const { client } = await caller(req);
  const key = env('GIF_KEY');
  const provider = env('GIF_PROVIDER') === 'klipy' ? 'klipy' : 'giphy';
  if (action === 'ping') return { configured: Boolean(key), provider };
  if (!key) return { configured: false, items: [], next: null };

  const offset = body.offset ?? 0;
  if (!Number.isSafeInteger(offset) || (offset as number) < 0) throw new Refusal(400, 'bad_offset');
  const search = {
    words: action === 'search' ? field(body, 'q', /^.{1,50}$/s) : '',
    offset: offset as number,
    lang: field(body, 'lang', /^[a-z]{2}$/),
    small: body.small === true,
  };
  const { data: mayAsk, error } = await client.rpc('may_search_gifs');
  if (error) throw new Error(`may_search_gifs: ${error.message}`);
  if (!mayAsk) throw new Refusal(429, 'limit');
  const { items, next } = await (provider === 'klipy' ? klipy : giphy)(key, search);
  return { configured: true, items: items.filter(Boolean), next };
});
