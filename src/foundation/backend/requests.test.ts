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

test('A write whose answer falls silent in the middle is given up, and a slow answer is not', async () => {
  const parts = [60_000, 60_000];
  const answer = (isWhole: boolean) =>
    (async (_address, init) => {
      const body = new ReadableStream({
        async start(stream) {
          init?.signal?.addEventListener('abort', () => stream.error(new DOMException('aborted', 'AbortError')));
          for (const delay of parts) {
            stream.enqueue(new TextEncoder().encode('1'));
            await new Promise((resolve) => setTimeout(resolve, delay));
          }
          if (isWhole) stream.close();
        },
      });
      return new Response(body);
    }) as typeof fetch;
  const ask = () =>
    fetchWithLimit('https://host/rest/v1/rpc/tontine_join', { method: 'POST' })
      .then((found) => found.text())
      .catch((error) => error.name);
  globalThis.fetch = answer(true);
  const slow = ask();
  await jest.advanceTimersByTimeAsync(120_000);
  expect(await slow).toBe('11');
  globalThis.fetch = answer(false);
  const silent = ask();
  await jest.advanceTimersByTimeAsync(150_000);
  expect(await silent).toBe('AbortError');
  expect(jest.getTimerCount()).toBe(0);
});

test('The caller can abort a request, and no timer stays behind', async () => {
  globalThis.fetch = never as typeof fetch;
  const caller = new AbortController();
  const asked = fetchWithLimit('https://host/rest/v1/chats', { signal: caller.signal });
  caller.abort();
  await expect(asked).rejects.toThrow('aborted');
  expect(jest.getTimerCount()).toBe(0);
});

test('A lost request that may arrive twice is sent again, and the first complete answer counts', async () => {
  const halfAnAnswer = async () =>
    new Response(new ReadableStream({ start: (body) => body.enqueue(new Uint8Array([91])) }));
  const slow = () => new Promise<Response>((resolve) => setTimeout(() => resolve(new Response('slow')), 40_000));
  const second = async () => new Response('second');
  for (const [path, fates, text, wait] of [
    ['profiles?id=eq.1', [never, second], 'second', 5000],
    ['rpc/my_chats', [halfAnAnswer, second], 'second', 5000],
    ['rpc/my_chats', [slow, never, never, never], 'slow', 40_000],
    ['rpc/answer_call', [never, second], 'second', 2000],
  ] as const) {
    const signals: (AbortSignal | null | undefined)[] = [];
    globalThis.fetch = async (address, init) => {
      signals.push(init?.signal);
      return fates[signals.length - 1]!(address, init);
    };
    const method = path.startsWith('rpc') ? 'POST' : 'GET';
    const asked = fetchWithLimit(`https://host/rest/v1/${path}`, { method }).then((found) => found.text());
    await jest.advanceTimersByTimeAsync(wait);
    expect(await asked).toBe(text);
    expect(signals.map((signal) => signal?.aborted)).toEqual(fates.map(() => true));
    expect(jest.getTimerCount()).toBe(0);
  }
});

/** A browser's six connections to a server of HTTP/1, the first `lost` of whose requests get no answer. */
function connectionsTo({ lost, delay, pieces }: { lost: number; delay: number; pieces: number }) {
  const asked: string[] = [];
  const line: (() => void)[] = [];
  let free = 6;
  const pause = () => new Promise((resolve) => setTimeout(resolve, delay));
  globalThis.fetch = async (address, { signal } = {}) => {
    const gone = new Promise<never>((_, reject) => {
      signal!.addEventListener('abort', () => reject(new DOMException('aborted', 'AbortError')));
    });
    const release = () => (line.shift() ?? (() => free++))();
    if (free) free--;
    else {
      const turn = new Promise<void>((resolve) => line.push(resolve));
      await Promise.race([turn, gone]).catch((error) => {
        turn.then(release);
        throw error;
      });
    }
    asked.push(String(address));
    if (asked.length <= lost) return gone.finally(release);
    await Promise.race([pause(), gone]).catch((error) => {
      release();
      throw error;
    });
    let left = pieces;
    const pull = async (body: ReadableStreamDefaultController) => {
      await pause();
      body.enqueue(new Uint8Array([48]));
      if (--left) return;
      body.close();
      release();
    };
    return new Response(new ReadableStream({ pull }, { highWaterMark: 0 }));
  };
  return asked;
}

test.each([
  ['Six requests lost at once hold up nobody for long', { lost: 6, delay: 20, pieces: 1 }, 6000, 6],
  ['On a slow network, large answers are asked for only once', { lost: 0, delay: 2000, pieces: 5 }, 60_000, 0],
])('%s', async (_, how, limit, repeated) => {
  // The answers to earlier tests are long past.
  jest.setSystemTime(Date.now() + DAY);
  const asked = connectionsTo(how);
  let answered = 0;
  for (let i = 0; i < 20; i++) {
    fetchWithLimit(`https://host/rest/v1/rpc/my_chats?${i}`, { method: 'POST' }).then(() => answered++);
    await jest.advanceTimersByTimeAsync(10);
  }
  await jest.advanceTimersByTimeAsync(limit);
  expect([answered, asked.length - 20]).toEqual([20, repeated]);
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
  for (const method of ['GET', 'POST']) {
    const headers = { date: new Date(now).toUTCString() };
    globalThis.fetch = async () => {
      const body = new ReadableStream({ start: (stream) => void setTimeout(() => stream.close(), 4000) });
      return new Response(body, { headers });
    };
    jest.setSystemTime(now);
    const slow = fetchWithLimit('https://host/rest/v1/chats', { method });
    await jest.advanceTimersByTimeAsync(4000);
    await slow;
    expect(serverNow() - now).toBe(4000);
  }
});
