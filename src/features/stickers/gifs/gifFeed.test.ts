import { createGifFeed } from './gifFeed';
import type { GifItem, GifPage } from './gifRules';

const gif = (id: string) => ({ id }) as GifItem;

function panel(kept = new Map(), clock = { now: 0 }) {
  const asked: string[] = [];
  const answers = new Map<string, (page: GifPage | Error) => void>();
  const ask = (query: string, offset: number, lang: string) =>
    new Promise<GifPage>((resolve, reject) => {
      const request = `${lang} ${query || 'trending'} ${offset}`;
      asked.push(request);
      answers.set(request, (page) => (page instanceof Error ? reject(page) : resolve(page)));
    });
  const feed = createGifFeed(ask, kept, () => clock.now);
  const answer = async (request: string, page: GifPage | Error) => {
    answers.get(request)!(page);
    await new Promise(process.nextTick);
  };
  const search = (query: string, lang = 'en') => void feed.search({ query, lang, small: false });
  const shown = () =>
    feed.list
      .get()
      .items.map(({ id }) => id)
      .join();
  return { feed, asked, answer, search, shown, kept, clock };
}

test('Topics are cached for five minutes, typed searches are not', async () => {
  const { search, answer, asked, shown, kept, clock } = panel();
  search('');
  await answer('en trending 0', { items: [gif('t')], next: null });
  search('dance');
  await answer('en dance 0', { items: [gif('d')], next: 24 });
  search('');
  expect(shown()).toBe('t');
  search('dance');
  expect([shown(), asked.length]).toEqual(['d', 2]);
  search('dance', 'fr');
  for (const _ of [1, 2]) {
    search('my cat');
    await answer('en my cat 0', { items: [gif('c')], next: null });
  }
  expect(asked.slice(2)).toEqual(['fr dance 0', 'en my cat 0', 'en my cat 0']);
  const next = panel(kept, clock);
  next.search('dance');
  expect([next.shown(), next.asked]).toEqual(['d', []]);
  clock.now = 300_000;
  next.search('dance');
  expect(next.asked).toEqual(['en dance 0']);
});

test('After a page failed, searching the same topic again loads further pages', async () => {
  const { feed, search, answer, asked } = panel();
  search('dance');
  await answer('en dance 0', { items: [gif('d')], next: 24 });
  for (const _ of [1, 2]) {
    feed.more();
    await answer('en dance 24', new Error('failed'));
    search('dance');
  }
  expect(asked).toEqual(['en dance 0', 'en dance 24', 'en dance 24']);
});

test('Pages contain no duplicates, and a slow response never appears under another search', async () => {
  const { feed, search, answer, asked, shown } = panel();
  search('one');
  search('two');
  await answer('en two 0', { items: [gif('a'), gif('b')], next: 7 });
  await answer('en one 0', { items: [gif('x')], next: null });
  expect(shown()).toBe('a,b');
  feed.more();
  feed.more();
  await answer('en two 7', { items: [gif('b'), gif('c')], next: 9 });
  expect(shown()).toBe('a,b,c');
  feed.more();
  await answer('en two 9', new Error('limit'));
  feed.more();
  expect(feed.list.get()).toMatchObject({ error: 'limit', loading: false });
  expect([shown(), asked.length]).toEqual(['a,b,c', 4]);
  search('three');
  feed.close();
  await answer('en three 0', { items: [gif('z')], next: null });
  expect(shown()).toBe('');
});
