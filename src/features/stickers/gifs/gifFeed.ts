/**
 * The GIFs of one panel, loaded page by page. The first page of each
 * topic is cached for a few minutes, which saves requests.
 */
import { createStore } from '@/foundation/stores/store';
import type { GifItem, GifPage } from './gifRules';
import type { fetchGifs, GifProblem } from './gifService';

/** The search texts stay English. Only the labels are translated. */
export const GIF_CATEGORIES = [
  ['happy', 'gifCatHappy'],
  ['love', 'gifCatLove'],
  ['laugh', 'gifCatLaugh'],
  ['sad', 'gifCatSad'],
  ['thank you', 'gifCatThanks'],
  ['congratulations', 'gifCatCongrats'],
  ['hello', 'gifCatHello'],
  ['dance', 'gifCatDance'],
  ['wow', 'gifCatWow'],
  ['ok', 'gifCatOk'],
] as const;

const TOPICS: ReadonlySet<string> = new Set(['', ...GIF_CATEGORIES.map(([words]) => words)]);
const FRESH_MS = 300_000;

interface GifList extends GifPage {
  loading: boolean;
  error: GifProblem | null;
}

const NOTHING: GifList = { items: [], next: null, loading: false, error: null };

interface GifSearch {
  /** Empty: trending GIFs. */
  query: string;
  lang: string;
  /** Requests smaller pictures, to save data. */
  small: boolean;
}

type Kept = Map<string, { page: GifPage; at: number }>;
const firstPages: Kept = new Map();

const keyOf = ({ query, lang, small }: GifSearch) => `${lang}|${small ? 1 : 0}|${query}`;

const problemOf = (error: unknown): GifProblem => {
  const { message } = error as Error;
  return message === 'off' || message === 'limit' ? message : 'failed';
};

export function createGifFeed(ask: typeof fetchGifs, kept: Kept = firstPages, now: () => number = Date.now) {
  const list = createStore<GifList>(NOTHING);
  let searched: GifSearch | undefined;
  /** Number of the latest load. Responses to earlier ones are ignored, even if the latest came from the cache. */
  let loads = 0;

  async function load(search: GifSearch, offset: number): Promise<void> {
    loads += 1;
    const mine = loads;
    searched = search;
    const isFirst = offset === 0;
    const known = isFirst ? kept.get(keyOf(search)) : undefined;
    if (known && now() - known.at < FRESH_MS) {
      const { items, loading, error } = list.get();
      // An error of a later page must go, or no further page would load.
      if (loading || error || items !== known.page.items) list.set({ ...NOTHING, ...known.page });
      return;
    }
    list.set((old) => ({ ...(isFirst ? NOTHING : old), loading: true, error: null }));
    try {
      const page = await ask(search.query, offset, search.lang);
      if (mine !== loads) return;
      if (isFirst && TOPICS.has(search.query)) kept.set(keyOf(search), { page, at: now() });
      const { items } = list.get();
      const shown = new Set(items.map(({ id }) => id));
      const news: readonly GifItem[] = isFirst
        ? page.items
        : [...items, ...page.items.filter(({ id }) => !shown.has(id))];
      list.set({ ...NOTHING, items: news, next: page.next });
    } catch (error) {
      if (mine === loads) list.set((old) => ({ ...old, loading: false, error: problemOf(error) }));
    }
  }

  return {
    list,
    search: (search: GifSearch) => load(search, 0),
    /** Loads the next page, unless there is none or a request is running. */
    async more(): Promise<void> {
      const { items, next, loading, error } = list.get();
      if (searched && items.length && next !== null && !loading && !error) await load(searched, next);
    },
    /** Ignores all responses that are still to come. */
    close(): void {
      loads += 1;
    },
  };
}
