/** The languages that the phone can translate from and into: which are missing, are being downloaded, or don't exist. */
import { RuzuCall } from '@/foundation/phone/companion';
import { createListeners } from '@/foundation/stores/listeners';
import { createStore } from '@/foundation/stores/store';

/** The language whose pack a translation wanted; "und" when the phone can't tell. */
export const missingPack = createStore<string | null>(null);

const packReady = createListeners<[]>();
export const onPackReady = packReady.add;

/** Nothing can be translated into these. */
export const unsupported = new Set<string>();

interface Download {
  since: number;
  ended: Promise<void>;
}
const downloads = new Map<string, Download>();

type Timer = ReturnType<typeof setTimeout> | undefined;
/** Translations that are not tried again for now, as "language:message". */
const blocked = new Map<string, Timer>();

function unblock(begin = ''): void {
  for (const [key, timer] of blocked) {
    if (!key.startsWith(begin)) continue;
    clearTimeout(timer);
    blocked.delete(key);
  }
}

export const isBlocked = (key: string): boolean => blocked.has(key);

/** Stops attempts for `ms`; without it, until a language pack was downloaded. */
export function block(key: string, ms?: number): void {
  clearTimeout(blocked.get(key));
  blocked.set(key, ms === undefined ? undefined : setTimeout(() => blocked.delete(key), ms));
}

/** How much longer to wait for a download, in ms. */
export const packWait = (since: number, now: number, limit: number): number => Math.max(0, since + limit - now);

/** Waits a moment for a download of this language; tells whether it goes on. */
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

/** Gets the pack before anybody asks for it. */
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

/** The user asked for it. Tells whether it is there now. */
export async function downloadPack(lang: string): Promise<boolean> {
  const isReady = await RuzuCall.downloadTranslation(lang, false).catch(() => false);
  if (!isReady) return false;
  unblock();
  missingPack.set(null);
  packReady.emit();
  return true;
}
