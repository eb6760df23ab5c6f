/** Requests to the backend: each has a timeout, and every response updates the server time. */
import { isPortalPage } from '@/platform/portalPages';
import { createListeners } from '../stores/listeners';

const TIMEOUT_MS = 90_000;
/** A chat's messages, links to files and new tokens. Much else waits for them, and mobile networks lose requests silently. */
const SHARED = /\/rpc\/messages\?|\/storage\/v1\/object\/sign\/|\/token\?grant_type=refresh_token/;
const SHARED_TIMEOUT_MS = 15_000;
const WEEK_MS = 604_800_000;

/** Server time minus device time. */
let offset = 0;

/** The device's time, corrected by the "date" header of the server's responses. */
export const serverNow = (): number => Date.now() + offset;

/** Takes the "date" header of a response. Ignores it if the device clock is off by a week or more. */
export function learnServerDate(dateText: string | null | undefined): void {
  if (!dateText) return;
  const difference = Date.parse(dateText) - Date.now();
  if (Math.abs(difference) < WEEK_MS) offset = difference;
}

const suspended = createListeners<[]>();
/** Emits when the backend refuses a request because the team has suspended this account. */
export const onSuspended = suspended.add;

/** File transfers and edge functions may take any time. */
function limitOf(address: string): number | undefined {
  if (SHARED.test(address)) return SHARED_TIMEOUT_MS;
  return /\/(storage|functions)\/v1\//.test(address) ? undefined : TIMEOUT_MS;
}

/** `fetch` with a timeout until the response begins. A captive portal's page counts as a lost request. */
export async function fetchWithLimit(input: RequestInfo | URL, init?: RequestInit): Promise<Response> {
  const address = typeof input === 'string' ? input : 'url' in input ? input.url : String(input);
  const limit = limitOf(address);
  const response = await (limit ? fetchWithin(limit, input, init) : fetch(input, init));
  if (isPortalPage(response, address)) throw new TypeError('Network request failed');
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
