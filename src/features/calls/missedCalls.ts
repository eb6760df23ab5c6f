/** The number of calls that the user has missed since they last looked at the call log. The backend counts them. */
import { useEffect } from 'react';
import { serverNow } from '@/foundation/backend/backend';
import { callProcedure } from '@/foundation/backend/procedure';
import { activeUid, onActiveUid } from '@/foundation/stores/account';
import { readPref, writePref } from '@/foundation/stores/prefs';
import { createStore } from '@/foundation/stores/store';
import { appState } from '@/platform/appState';

const SHARED_PREF = 'callsSeenAt';
const WEEK_MS = 604_800_000;
/** Debounces a burst of changes into one request. */
const DEBOUNCE_MS = 800;

const count = createStore(0);
export const missedCalls = count.get;
let timer: ReturnType<typeof setTimeout> | undefined;
/** Incremented when the user looks at the call log, so that responses to earlier requests are dropped. */
let looks = 0;

const ownPref = () => {
  const uid = activeUid();
  return uid ? `${SHARED_PREF}.${uid}` : SHARED_PREF;
};

const seenAt = () =>
  readPref(ownPref(), '') || readPref(SHARED_PREF, '') || new Date(serverNow() - WEEK_MS).toISOString();

export async function refreshMissedCalls(): Promise<void> {
  const asked = looks;
  const missed = await callProcedure<unknown>('missed_calls_count', { since: seenAt() });
  if (typeof missed === 'number' && asked === looks) count.set(missed);
}

export function missedCallsChanged(): void {
  clearTimeout(timer);
  timer = setTimeout(() => refreshMissedCalls().catch(() => {}), DEBOUNCE_MS);
}

/** The server's time is an estimate to within a second. The margin keeps a call that was just missed from counting again. */
const CLOCK_MARGIN_MS = 1000;

export function markCallsSeen(): void {
  writePref(ownPref(), new Date(serverNow() + CLOCK_MARGIN_MS).toISOString());
  looks += 1;
  count.set(0);
}

onActiveUid(() => {
  looks += 1;
  count.set(0);
});

export function useMissedCalls(): number {
  useEffect(() => {
    missedCallsChanged();
    return appState.onAppPhase((phase) => phase === 'active' && missedCallsChanged());
  }, []);
  return count.use();
}
