/** Language packs of the phone's translator: which are missing, downloading or unsupported. */
import { RuzuCall } from '@/foundation/phone/companion';
import { createListeners } from '@/foundation/stores/listeners';
import { createStore } from '@/foundation/stores/store';

/** Language of the pack that a translation needs, or "und" when the phone doesn't report it. */
export const missingPack = createStore<string | null>(null);

const packReady = createListeners<[]>();
export const onPackReady = packReady.add;

/** Languages that the phone can't translate into. */
export const unsupported = new Set<string>();

interface Download {
  since: number;
  ended: Promise<void>;
}
const downloads = new Map<string, Download>();

type Timer = ReturnType<typeof setTimeout> | undefined;
/** Translations that must not be retried for now, keyed "language:message". */
const blocked = new Map<string, Timer>();

function unblock(begin = ''): void {
  for (const [key, timer] of blocked) {
    if (!key.startsWith(begin)) continue;
    clearTimeout(timer);
    blocked.delete(key);
  }
}

export const isBlocked = (key: string): boolean => blocked.has(key);

/** Blocks retries for `ms`, or until the next language pack is installed. */
export function block(key: string, ms?: number): void {
  clearTimeout(blocked.get(key));
  blocked.set(key, ms === undefined ? undefined : setTimeout(() => blocked.delete(key), ms));
}

/** Remaining time to wait for a download, in milliseconds. */
const packWait = (since: number, now: number, limit: number): number => Math.max(0, since + limit - now);

/** Waits up to `limit` ms, counted from the download's start. Resolves to true if the download is still running. */
export async function isStillDownloading(lang: string, limit: number): Promise<boolean> {
  const download = downloads.get(lang);
  if (!download) return false;
  let timer: Timer;
  const late = new Promise<void>((resolve) => {
    timer = setTimeout(resolve, packWait(download.since, Date.now(), limit));
  });
  await Promise.race([download.ended, late]);
  clearTimeout(timer);
  return downloads.get(lang) === download;
}

/** Downloads a language pack in the background, before the first translation needs it. */
export function prefetch(lang: string): void {
  if (downloads.has(lang) || unsupported.has(lang)) return;
  const ended = RuzuCall.downloadTranslation(lang, true)
    .then(
      (isReady) => {
        if (!isReady) return;
        unblock(`${lang}:`);
        missingPack.set((missing) => (missing === lang ? null : missing));
        packReady.emit();
      },
      () => {},
    )
    .finally(() => downloads.delete(lang));
  downloads.set(lang, { since: Date.now(), ended });
}

/** Downloads a language pack on the user's request. Resolves to whether the pack is installed. */
export async function downloadPack(lang: string): Promise<boolean> {
  const isReady = await RuzuCall.downloadTranslation(lang, false).catch(() => false);
  if (!isReady) return false;
  unblock();
  missingPack.set(null);
  packReady.emit();
  return true;
}
