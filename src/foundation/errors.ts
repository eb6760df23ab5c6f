/**
 * What went wrong, in the few ways that callers tell apart: the network is away, the service is busy, or a real refusal.
 * Errors come from the backend client, from the platform and from own code, so only their texts and numbers are read.
 */

interface Told {
  name?: unknown;
  message?: unknown;
  code?: unknown;
  status?: unknown;
  /** Where the client keeps the answer of an edge function. */
  context?: { status?: unknown } | null;
}

const told = (error: unknown): Told => (typeof error === 'object' && error !== null ? (error as Told) : {});

const messageOf = (error: unknown): string => {
  const { message } = told(error);
  return typeof message === 'string' ? message : String(error);
};

const OFFLINE =
  /network ?(request failed|error|connection)|failed to (fetch|connect|send a request)|fetch failed|load failed|abort|time(d)? ?-?out|ECONN|ENOTFOUND|EAI_AGAIN|unable to resolve host|connection (refused|reset|closed|was lost)|appears to be offline/i;

/** The request was lost on its way (time-outs and aborted requests included): worth another try, nothing was refused. */
export function isOfflineError(error: unknown): boolean {
  const { name } = told(error);
  return OFFLINE.test(`${typeof name === 'string' ? name : ''} ${messageOf(error)}`);
}

/** The service answered that it cannot serve now: too many requests, or trouble on its side. */
export function isBusyError(error: unknown): boolean {
  const { status, context, code } = told(error);
  const number = Number(status ?? context?.status);
  return (
    number === 429 ||
    number >= 500 ||
    /rate.?limit|too many|unexpected_failure/i.test(`${typeof code === 'string' ? code : ''} ${messageOf(error)}`)
  );
}

export class TimeoutError extends Error {
  override name = 'TimeoutError';
  constructor() {
    super('timeout');
  }
}

/** Waits at most `limit` ms, then fails with a `TimeoutError`. The operation itself goes on; its late result is dropped. */
export function withTimeout<T>(operation: PromiseLike<T>, limit: number): Promise<T> {
  return new Promise<T>((resolve, reject) => {
    const timer = setTimeout(() => reject(new TimeoutError()), limit);
    operation.then(
      (value) => {
        clearTimeout(timer);
        resolve(value);
      },
      (error) => {
        clearTimeout(timer);
        reject(error);
      },
    );
  });
}

const INTERNALS =
  /violates|permission denied|syntax error|function public\.|row-level security|jwt|fetcherror|(relation|column) "|\bsql\b/i;

/** A short text of a failure that may be shown; what speaks of the inside of the service becomes "error". */
export function errorText(error: unknown): string {
  const text = messageOf(error);
  if (INTERNALS.test(text)) return 'error';
  return text.replace(/^[^:\n]*:\s*/, '').slice(0, 160) || 'error';
}

/**
 * Tells the developer's console that something failed without harm to the rest. Tokens, numbers of people and quoted
 * contents are left out, since consoles end up in bug reports.
 */
export function logFailure(what: string, error: unknown): void {
  const { name } = told(error);
  // A parser's message quotes the text that it could not read.
  const message = error instanceof SyntaxError ? '' : messageOf(error);
  const safe = message.replace(/[\w+/=.-]{24,}|\+?\d{6,}/g, '…').slice(0, 200);
  console.warn(`${what} failed: ${typeof name === 'string' ? name : 'Error'} ${safe}`.trim());
}
