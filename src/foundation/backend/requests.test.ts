import { fetchWithLimit, serverNow } from './requests';

const DAY = 86_400_000;
const never = (_address: unknown, init?: RequestInit) =>
  new Promise<Response>((_, reject) => {
    init?.signal?.addEventListener('abort', () => reject(new DOMException('aborted', 'AbortError')));
  });

beforeEach(() => jest.useFakeTimers());
afterEach(() => jest.useRealTimers());

test.each([
  ['/rest/v1/chats', true],
  ['/storage/v1/object/chat-media/a', false],
  ['/functions/v1/ruzu-pay', false],
])('A request to %s times out after 90 seconds: %s', async (path, ends) => {
  globalThis.fetch = never as typeof fetch;
  const caller = new AbortController();
  let failure: Error | undefined;
  fetchWithLimit(`https://host${path}`, { signal: caller.signal }).catch((error) => {
    failure = error;
  });
  await jest.advanceTimersByTimeAsync(89_999);
  expect(failure).toBeUndefined();
  await jest.advanceTimersByTimeAsync(1);
  expect(failure?.name).toBe(ends ? 'AbortError' : undefined);
  caller.abort();
  await jest.advanceTimersByTimeAsync(0);
  expect(failure?.name).toBe('AbortError');
});

test('The caller can abort a request, and no timer stays behind', async () => {
  globalThis.fetch = never as typeof fetch;
  const caller = new AbortController();
  const asked = fetchWithLimit('https://host/rest/v1/chats', { signal: caller.signal });
  caller.abort();
  await expect(asked).rejects.toThrow('aborted');
  expect(jest.getTimerCount()).toBe(0);
});

test('Every response updates the server time, unless the device clock is off by a week or more', async () => {
  const now = Math.floor(Date.now() / 1000) * 1000;
  jest.setSystemTime(now);
  for (const [date, status, offset] of [
    [new Date(now + 6 * DAY).toUTCString(), 500, 6 * DAY],
    [new Date(now + 8 * DAY).toUTCString(), 200, 6 * DAY],
    ['yesterday', 200, 6 * DAY],
    [new Date(now - 5000).toUTCString(), 200, -5000],
  ] as const) {
    globalThis.fetch = async () => new Response('', { status, headers: { date } });
    await fetchWithLimit('https://host/rest/v1/chats');
    expect(serverNow() - now).toBe(offset);
  }
});
