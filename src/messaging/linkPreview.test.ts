import { createServer, type ServerResponse } from 'node:http';
import type { AddressInfo } from 'node:net';
import { fetchPreview, firstUrl, splitLinks } from './linkPreview';

test.each([
  ['see (https://site.example/a_(b)?c=d).', 'https://site.example/a_(b)?c=d', 'https://site.example/a_(b)?c=d'],
  ['HTTP://Site.example, or not', 'HTTP://Site.example', 'HTTP://Site.example'],
  ['go to www.site.example!', null, 'https://www.site.example'],
  ['"https://site.example/x"', 'https://site.example/x', 'https://site.example/x'],
  ['Join my call: ruzuvavi://l/abc?k=x.', null, 'ruzuvavi://l/abc?k=x'],
  ['xhttps://site.example and http://', null, undefined],
])('The link in %s is found without the punctuation around it', (text, first, url) => {
  expect(firstUrl(text)).toBe(first);
  const pieces = splitLinks(text);
  expect(pieces.map((piece) => piece.text).join('')).toBe(text);
  expect(pieces.find((piece) => piece.url)?.url).toBe(url);
});

describe('A link gets a preview', () => {
  let answer: (response: ServerResponse) => void;
  const server = createServer((_, response) => answer(response));
  let page: string;
  beforeAll(async () => {
    await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve));
    page = `http://127.0.0.1:${(server.address() as AddressInfo).port}/news/today`;
  });
  afterAll(() => {
    server.closeAllConnections();
    server.close();
  });
  const html = (text: string, type = 'text/html; charset=utf-8') => {
    answer = (response) => response.writeHead(200, { 'content-type': type }).end(text);
  };

  test.each<[string, string, object]>([
    [
      'with the title, description, picture and site name of the page',
      `<title>Plain</title><META content="It's &quot;here&quot;" property="og:title"><meta name='description' content='All &amp;amp; more &#128512;'>
       <meta property="og:image" content="https://cdn.example/a.jpg"><meta property="og:site_name" content="The Site">`,
      {
        title: 'It\'s "here"',
        description: 'All &amp; more 😀',
        image: 'https://cdn.example/a.jpg',
        site: 'The Site',
      },
    ],
    ['with only a title', '<title lang="en">\n News &lt;3 </title>', { title: 'News <3', site: '127.0.0.1' }],
    [
      'without a picture from an unencrypted (http) address',
      '<title>News</title><meta property="og:image" content="/a.jpg">',
      { title: 'News', site: '127.0.0.1' },
    ],
    [
      'with long texts cut, and without characters that the database rejects',
      `<title>${'x'.repeat(199)}😀</title><meta name="description" content="a&#0;b\0&#55357;c"><meta property="og:site_name" content="${'y'.repeat(100)}">`,
      { title: 'x'.repeat(199), description: 'a b &#55357;c', site: 'y'.repeat(80) },
    ],
    ['even from a large page', `<title>News</title>${'<p>x'.repeat(200_000)}`, { title: 'News', site: '127.0.0.1' }],
  ])('%s', async (_, head, expected) => {
    html(head);
    expect(await fetchPreview(page)).toEqual({ url: page, ...expected });
  });

  test('but not from a page that has no title, is not HTML, fails or is slow', async () => {
    html('<title> </title><p>hello');
    expect(await fetchPreview(page)).toBeNull();
    html('<title>News</title>', 'application/json');
    expect(await fetchPreview(page)).toBeNull();
    answer = (response) => response.writeHead(404, { 'content-type': 'text/html' }).end('<title>Not found</title>');
    expect(await fetchPreview(page)).toBeNull();
    answer = (response) => response.writeHead(200, { 'content-type': 'text/html' }).write('<title>News</title>');
    expect(await fetchPreview(page, 100)).toBeNull();
    expect(await fetchPreview('http://127.0.0.1:1/')).toBeNull();
  });

  test.each(['<meta ', '<meta "', '<title', '<meta name=', "<meta name='x", '<title>x', `<meta ${'a'.repeat(60_000)}`])(
    'and a malicious page full of %s takes no longer to parse',
    async (piece) => {
      html(piece.repeat(Math.ceil(65_536 / piece.length)));
      expect(await fetchPreview(page)).toBeNull();
    },
  );
});
