/** How requests reach the backend: none hangs for ever, and every answer teaches the server's time. */
import { createListeners } from '../stores/listeners';

const LIMIT_MS = 90_000;
const WEEK_MS = 604_800_000;

/** Server time minus device time. */
let offset = 0;

/** The device's time corrected by what the server's answers told. */
export const serverNow = (): number => Date.now() + offset;

/** Takes the "date" header of an answer. A device clock that is off by a week or more is not the server's business. */
export function learnServerDate(dateText: string | null | undefined): void {
  if (!dateText) return;
  const difference = Date.parse(dateText) - Date.now();
  if (Math.abs(difference) < WEEK_MS) offset = difference;
}

const suspended = createListeners<[]>();
/** The backend refused something because the team has suspended this person. */
export const onSuspended = suspended.add;

/** The platform's `fetch` with a time limit, which only transfers and edge functions are spared. */
export async function fetchWithLimit(input: RequestInfo | URL, init?: RequestInit): Promise<Response> {
  const address = typeof input === 'string' ? input : 'url' in input ? input.url : String(input);
  const response =
    address.includes('/storage/v1/') || address.includes('/functions/v1/')
      ? await fetch(input, init)
      : await fetchWithin(LIMIT_MS, input, init);
  learnServerDate(response.headers.get('date'));
  if (response.status === 403 && /"(message|error)": ?"suspended"/.test(await response.clone().text()))
    suspended.emit();
  return response;
}

async function fetchWithin(limit: number, input: RequestInfo | URL, init?: RequestInit): Promise<Response> {
  const controller = new AbortController();
  const abort = () => controller.abort();
  const caller = init?.signal;
  if (caller?.aborted) abort();
  caller?.addEventListener('abort', abort);
  const timer = setTimeout(abort, limit);
  try {
    return await fetch(input, { ...init, signal: controller.signal });
  } finally {
    clearTimeout(timer);
    caller?.removeEventListener('abort', abort);
  }
}
