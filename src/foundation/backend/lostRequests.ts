/** Finds out which requests a network has lost, and sends them again. */

/** Browsers open only six connections to a server of HTTP/1, and Android runs only five requests to a server at once. */
const MAX_AT_ONCE = 5;
/** With so many requests open, even a slow network delivers something within this time. */
const MAX_SILENCE_MS = 4000;

type Read = (response: Response) => Promise<Response>;

/** Reads an answer to its end. `onPart` is called whenever some of it has arrived. */
export async function readWhole(response: Response, onPart: () => void): Promise<Response> {
  // Not every version of React Native can read a response in parts.
  if (!response.body?.getReader) return new Response((await response.text()) || null, response);
  const reader = response.body.getReader();
  const decoder = new TextDecoder();
  let text = '';
  for (let part = await reader.read(); part.value; part = await reader.read()) {
    heardAt = Date.now();
    onPart();
    text += decoder.decode(part.value, { stream: true });
  }
  return new Response(text || null, response);
}

/** Number of requests that wait for an answer or for the rest of it. */
let open = 0;
/** When something last arrived, and when the newest answered request was sent. */
let heardAt = 0;
let answeredUpTo = 0;

const isBusy = () => open >= MAX_AT_ONCE;
const isSilent = () => Date.now() - heardAt >= MAX_SILENCE_MS;
/** Whether lost requests may hold all connections. */
export const isStuck = () => isBusy() && isSilent();

export async function send(input: RequestInfo | URL, init?: RequestInit, read?: Read): Promise<Response> {
  const start = Date.now();
  open += 1;
  try {
    const response = await fetch(input, init);
    heardAt = Date.now();
    answeredUpTo = Math.max(answeredUpTo, start);
    return read ? await read(response) : response;
  } finally {
    open -= 1;
  }
}

/**
 * Sends a request again whenever nothing has come for a while, because a connection can also fall silent in the middle
 * of an answer. The first complete answer counts: on a slow network, that may be the first one.
 */
export function sendUntilAnswered(
  attempt: (signal: AbortSignal, read: Read) => Promise<Response>,
  wait: number,
  end: AbortSignal,
): Promise<Response> {
  return new Promise((resolve, reject) => {
    let attempts = new AbortController();
    let timer: ReturnType<typeof setTimeout>;
    let start = 0;
    const listen = () => {
      clearTimeout(timer);
      timer = setTimeout(again, wait);
    };
    const again = () => {
      // While the server answers earlier requests, this one may still wait for a connection.
      if (isBusy() && !isSilent() && answeredUpTo <= start) return listen();
      // Another attempt would wait for a connection that this one holds.
      if (isBusy()) {
        attempts.abort();
        attempts = new AbortController();
      }
      wait *= 2;
      run();
    };
    const read: Read = (response) => readWhole(response, listen);
    const run = () => {
      const { signal } = attempts;
      start = Date.now();
      attempt(signal, read).then(resolve, (error) => (signal.aborted && !end.aborted) || reject(error));
      listen();
    };
    end.addEventListener('abort', () => {
      clearTimeout(timer);
      attempts.abort();
    });
    run();
  });
}
