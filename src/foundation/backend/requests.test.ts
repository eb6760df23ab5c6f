import { fetchWithLimit, serverNow } from './requests';

const DAY = 86_400_000;
const never = (_address: unknown, init?: RequestInit) =>
  new Promise<Response>((_, reject) => {
    init?.signal?.addEventListener('abort', () => reject(new DOMException('aborted', 'AbortError')));
  });

beforeEach(() => jest.useFakeTimers());
afterEach(() => jest.useRealTimers());

test.each([
  ['/rest/v1/chats', 90_000],
  ['/rest/v1/rpc/react', 15_000],
  ['/storage/v1/object/chat-media/a', null],
  ['/functions/v1/ruzu-pay', null],
])('A request to %s times out after %s ms', async (path, limit) => {
  globalThis.fetch = never as typeof fetch;
  const caller = new AbortController();
  let failure: Error | undefined;
  fetchWithLimit(`https://host${path}`, { signal: caller.signal }).catch((error) => {
    failure = error;
  });
  await jest.advanceTimersByTimeAsync((limit ?? 90_000) - 1);
  expect(failure).toBeUndefined();
  await jest.advanceTimersByTimeAsync(1);
  expect(failure?.name).toBe(limit ? 'AbortError' : undefined);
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

test('A lost request for what much else waits for is sent again, and the first complete answer counts', async () => {
  const silent = () => new Promise<Response>(() => {});
  const halfAnAnswer = async () =>
    new Response(new ReadableStream({ start: (body) => body.enqueue(new Uint8Array([91])) }));
  const slow = () => new Promise<Response>((resolve) => setTimeout(() => resolve(new Response('slow')), 40_000));
  for (const [procedure, fates, text, wait] of [
    ['my_chats', [silent, async () => new Response('second')], 'second', 8000],
    ['my_chats', [halfAnAnswer, async () => new Response('second')], 'second', 8000],
    ['my_chats', [slow, silent, silent], 'slow', 40_000],
    ['answer_call', [silent, async () => new Response('second')], 'second', 3000],
  ] as const) {
    const signals: (AbortSignal | null | undefined)[] = [];
    globalThis.fetch = async (_, init) => {
      signals.push(init?.signal);
      return fates[signals.length - 1]!();
    };
    const asked = fetchWithLimit(`https://host/rest/v1/rpc/${procedure}`, { method: 'POST' }).then((found) =>
      found.text(),
    );
    await jest.advanceTimersByTimeAsync(wait);
    expect(await asked).toBe(text);
    expect(signals.map((signal) => signal?.aborted)).toEqual(fates.map(() => true));
    expect(jest.getTimerCount()).toBe(0);
  }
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
