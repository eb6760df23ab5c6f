/** Makes the client that `backend.ts` hands out. */
import { createClient, isAuthRetryableFetchError } from '@supabase/supabase-js';

import { appState } from '@/platform/appState';
import { network } from '@/platform/network';
import { isOfflineError, withTimeout } from '../errors';
import { fetchWithLimit } from './requests';
import { heldSession, SESSION_KEY, sessionStorage } from './sessionStorage';
import { SUPABASE_KEY, SUPABASE_URL } from './settings';
import { liveAnswers, onRefusal } from './signals';
import type { AppDatabase } from './tables';

const HEARTBEAT_MS = 20_000;
const ANSWER_MS = 4000;
let doubting: ReturnType<typeof setTimeout> | undefined;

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
      clearTimeout(doubting);
      if (status === 'sent') doubting = setTimeout(() => liveAnswers.set(false), ANSWER_MS);
      else liveAnswers.set(true);
    },
  },
});

/** Questions for the session that wait for a refreshed token. */
const waiting = new Set<(lost: unknown) => void>();
let tryRefreshNow = () => {};
let refreshing = new AbortController();

/**
 * The client remembers a failed refresh of its token for a minute and sends every request of that minute as a visitor's.
 * So a refresh that the network lost is no failure here: it is tried again until an answer comes. Those who wait for it
 * hear at once that the network is away.
 */
async function request(input: RequestInfo | URL, init?: RequestInit): Promise<Response> {
  const address = String(input);
  if (!address.includes('/token?grant_type=refresh_token')) {
    const answer = await fetchWithLimit(input, init);
    if (answer.status === 401 && address.includes('/rest/v1/')) onRefusal.emit();
    return answer;
  }
  for (let pause = 1000; ; pause = Math.min(2 * pause, 30_000)) {
    const { signal } = refreshing;
    try {
      return await fetchWithLimit(input, { ...init, signal });
    } catch (error) {
      if (!isOfflineError(error)) throw error;
      for (const emit of waiting) emit(error);
      if (!signal.aborted) {
        await new Promise<void>((resolve) => {
          tryRefreshNow = resolve;
          setTimeout(resolve, pause);
        });
      }
      // What the service would answer. The client would go on trying after a lost request.
      if (signal.aborted) return new Response('{"message":"signed out"}', { status: 400 });
    }
  }
}

/**
 * Takes the sign-in off this device without a request, which the client itself does only with a network. A token that is
 * still being refreshed would hold up the next sign-in, so that ends first.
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
 * Every request asks for the session first. One whose token cannot be refreshed now is neither waited for without end
 * nor taken for none: the question fails, as the request itself would.
 */
const askForSession = client.auth.getSession.bind(client.auth);
type SessionAnswer = Awaited<ReturnType<typeof askForSession>>;

/** The client renews a token that ends within 90 s. */
const RENEWED_BEFORE_MS = 120_000;

/** Spares a read of the store for each request: a message on its way would wait for three of them. */
let lastAnswer: SessionAnswer | undefined;
let changes = 0;
// Other tabs sign in and out as well.
client.auth.onAuthStateChange(() => {
  changes += 1;
  lastAnswer = undefined;
});

/** Whether that is the stored session, with a token that need not be renewed yet. */
function isCurrent({ data: { session } }: SessionAnswer): boolean {
  if (!session || !heldSession()?.includes(session.access_token)) return false;
  return 1000 * (session.expires_at ?? 0) - Date.now() > RENEWED_BEFORE_MS;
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
    const answer = await withTimeout(Promise.race([askForSession(), lost]), 20_000);
    if (isAuthRetryableFetchError(answer.error)) throw answer.error;
    if (changes === before) lastAnswer = answer;
    return answer;
  } finally {
    waiting.delete(emit);
  }
};

appState.onAppPhase((phase) => {
  // A phone in a pocket needs no fresh token.
  if (phase === 'active') client.auth.startAutoRefresh();
  else client.auth.stopAutoRefresh();
});
