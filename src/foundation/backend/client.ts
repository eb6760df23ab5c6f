/** Creates the client that `backend.ts` exports. */
import { createClient, isAuthRetryableFetchError } from '@supabase/supabase-js';

import { appState } from '@/platform/appState';
import { network } from '@/platform/network';
import { isOfflineError, withTimeout } from '../errors';
import { fetchWithLimit } from './requests';
import { cachedSession, SESSION_KEY, sessionStorage } from './sessionStorage';
import { SUPABASE_KEY, SUPABASE_URL } from './settings';
import { liveAnswers, onUnauthorized } from './signals';
import type { AppDatabase } from './tables';

const HEARTBEAT_MS = 20_000;
const HEARTBEAT_TIMEOUT_MS = 4000;
let answerTimer: ReturnType<typeof setTimeout> | undefined;

export const client = createClient<AppDatabase>(SUPABASE_URL, SUPABASE_KEY, {
  global: { fetch: request },
  auth: {
    storage: sessionStorage,
    storageKey: SESSION_KEY,
    persistSession: true,
    autoRefreshToken: true,
    detectSessionInUrl: false,
  },
  realtime: {
    heartbeatIntervalMs: HEARTBEAT_MS,
    heartbeatCallback(status) {
      clearTimeout(answerTimer);
      if (status === 'sent') answerTimer = setTimeout(() => liveAnswers.set(false), HEARTBEAT_TIMEOUT_MS);
      else liveAnswers.set(true);
    },
  },
});

/**
 * Removes the time at which a new token expires, so that the client computes it by the device's clock, with which it
 * compares it. If that clock is an hour fast, the client would otherwise refresh the token before each request.
 */
async function withoutExpiry(answer: Response): Promise<Response> {
  if (!answer.ok) return answer;
  const { expires_at, ...session } = await answer.json();
  return new Response(JSON.stringify(session), { status: answer.status, headers: answer.headers });
}

/** Calls of `getSession` that wait for a refreshed token. */
const waiting = new Set<(lost: unknown) => void>();
let tryRefreshNow = () => {};
let refreshing = new AbortController();

/**
 * After a failed token refresh, the client sends all requests of the next minute as signed out. So this function
 * retries a refresh that the network lost until an answer comes. Callers that wait for the token get the network
 * error at once.
 */
async function request(input: RequestInfo | URL, init?: RequestInit): Promise<Response> {
  const address = String(input);
  if (!address.includes('/token?grant_type=refresh_token')) {
    const answer = await fetchWithLimit(input, init);
    if (answer.status === 401 && address.includes('/rest/v1/')) onUnauthorized.emit();
    return /\/auth\/v1\/(token|verify)/.test(address) ? withoutExpiry(answer) : answer;
  }
  for (let pause = 1000; ; pause = Math.min(2 * pause, 30_000)) {
    const { signal } = refreshing;
    try {
      return await withoutExpiry(await fetchWithLimit(input, { ...init, signal }));
    } catch (error) {
      if (!isOfflineError(error)) throw error;
      for (const emit of waiting) emit(error);
      if (!signal.aborted) {
        await new Promise<void>((resolve) => {
          tryRefreshNow = resolve;
          setTimeout(resolve, pause);
        });
      }
      // Imitates the service's answer. After a network error the client would keep trying.
      if (signal.aborted) return new Response('{"message":"signed out"}', { status: 400 });
    }
  }
}

/**
 * Removes the session from this device without a request, because the client's own sign-out needs a network. A
 * pending token refresh would block the next sign-in, so this aborts it first.
 */
export async function forgetSession(): Promise<void> {
  await sessionStorage.removeItem(SESSION_KEY);
  refreshing.abort();
  refreshing = new AbortController();
  tryRefreshNow();
  await client.auth.signOut({ scope: 'local' });
}

network.onNetwork((online) => {
  if (online) tryRefreshNow();
});

/**
 * Every request calls `getSession` first. If the token can't be refreshed now, this version rejects, as the request
 * itself would. The original would wait without end or report that nobody is signed in.
 */
const originalGetSession = client.auth.getSession.bind(client.auth);
type SessionAnswer = Awaited<ReturnType<typeof originalGetSession>>;

/** The client renews a token 90 s before it expires. This cache stops a little earlier. */
const RENEWAL_MARGIN_MS = 120_000;

/** Caches the session. Otherwise, sending one message would read it from storage three times. */
let lastAnswer: SessionAnswer | undefined;
let changes = 0;
// Other tabs sign in and out as well.
client.auth.onAuthStateChange(() => {
  changes += 1;
  lastAnswer = undefined;
});

/** Whether this is the stored session and its token needs no renewal yet. */
function isCurrent({ data: { session } }: SessionAnswer): boolean {
  if (!session || !cachedSession()?.includes(session.access_token)) return false;
  return 1000 * (session.expires_at ?? 0) - Date.now() > RENEWAL_MARGIN_MS;
}

client.auth.getSession = async () => {
  if (lastAnswer && isCurrent(lastAnswer)) return lastAnswer;
  const before = changes;
  tryRefreshNow();
  let emit = (_lost: unknown) => {};
  const lost = new Promise<never>((_, reject) => {
    emit = reject;
  });
  waiting.add(emit);
  try {
    const answer = await withTimeout(Promise.race([originalGetSession(), lost]), 20_000);
    if (isAuthRetryableFetchError(answer.error)) throw answer.error;
    if (changes === before) lastAnswer = answer;
    return answer;
  } finally {
    waiting.delete(emit);
  }
};

appState.onAppPhase((phase) => {
  // A phone in the background needs no fresh token.
  if (phase === 'active') client.auth.startAutoRefresh();
  else client.auth.stopAutoRefresh();
});
