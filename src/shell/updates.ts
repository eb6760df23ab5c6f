/** Which versions of the app the backend supports, and whether this one needs an update. */

import { callProcedure } from '@/foundation/backend/procedure';
import { SITE } from '@/foundation/backend/settings';
import { readPref, writePref } from '@/foundation/stores/prefs';
import { createStore } from '@/foundation/stores/store';
import { appState } from '@/platform/appState';
import { device } from '@/platform/device';

interface Versions {
  /** The oldest supported version, such as "1.4.0". */
  min?: string | null;
  /** Number of the newest build. */
  latest?: string | number | null;
  /** Address of the download. */
  url?: string | null;
}

const PUT_OFF_MS = 86_400_000;
const PUT_OFF_PREF = 'updBannerAt';
/** Stores the last known minimum version, so that going offline does not bypass it. */
const MIN_PREF = 'appMin';

const numbers = (version: string) => version.split('.').map((part) => Number(part.replace(/\D/g, '')));

/** Compares the first three numbers and ignores letters. */
export function olderThan(version: string, other: string): boolean {
  const [own, others] = [numbers(version), numbers(other)];
  const at = [0, 1, 2].find((i) => (own[i] ?? 0) !== (others[i] ?? 0));
  return at !== undefined && (own[at] ?? 0) < (others[at] ?? 0);
}

export const mustUpdate = ({ min }: Versions, version: string): boolean =>
  !!min && version !== '' && olderThan(version, min);

export function canUpdate({ latest }: Versions, build: string): boolean {
  const own = Number(build) || 0;
  return own > 0 && (Number(latest) || 0) > own;
}

function remembered(): Versions {
  try {
    return JSON.parse(readPref(MIN_PREF, '{}')) ?? {};
  } catch {
    return {};
  }
}

/** The last response of the backend. Stays unchanged while there is no network. */
const versions = createStore<Versions>(remembered());

async function fetchVersions(): Promise<void> {
  const answer = await callProcedure<Versions | null>('app_min_version').catch(() => null);
  if (!answer) return;
  writePref(MIN_PREF, JSON.stringify({ min: answer.min, url: answer.url } satisfies Versions));
  versions.set(answer);
}

/** Checks the versions now and whenever the app returns to the foreground, until the returned function is called. */
export function watchVersions(): () => void {
  fetchVersions();
  return appState.onAppPhase((phase) => {
    if (phase === 'active') fetchVersions();
  });
}

const addressIn = ({ url }: Versions) => url || SITE;

/** Address of the new version if this one is too old to run, otherwise null. */
export function useForcedUpdate(): string | null {
  const known = versions.use();
  return mustUpdate(known, device.appVersion) ? addressIn(known) : null;
}

/** Address of a newer version, or null if there is none or the user has postponed it today. */
export function useUpdateOffer(): string | null {
  const known = versions.use();
  const isPutOff = Date.now() - (Number(readPref(PUT_OFF_PREF, '0')) || 0) < PUT_OFF_MS;
  return canUpdate(known, device.buildNumber) && !isPutOff ? addressIn(known) : null;
}

export function putOffUpdate(): void {
  writePref(PUT_OFF_PREF, String(Date.now()));
  versions.set((old) => ({ ...old }));
}
