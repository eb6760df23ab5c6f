/** Which chats are translated by themselves, and into what. The companion module hears of it, for its notifications. */
import { RuzuCall } from '@/foundation/phone/companion';
import { onPrefsRestored, readPref, writePref } from '@/foundation/stores/prefs';
import { isOnWifi, onNetworkKnown } from '@/media/dataMode';
import { prefetch } from './packs';

const OFF = 'autoTrOff';
const MOST_OFF = 500;
const MOST_TOLD = 1000;

/** The app's language; empty until the module was told of one. */
let language = '';
let chats: readonly string[] = [];
let waitsForWifi: string | null = null;

export const autoTranslateOn = (conv: string): boolean => readPref(`autoTr.${conv}`, '1') !== '0';
/** Empty: the app's language. */
export const autoTranslateTarget = (conv: string): string => readPref(`autoTrLang.${conv}`, '');

function chatsOff(): string[] {
  try {
    const ids: unknown = JSON.parse(readPref(OFF, '[]'));
    return Array.isArray(ids) ? ids.filter((id) => typeof id === 'string') : [];
  } catch {
    return [];
  }
}

function tellModule(): void {
  if (!language) return;
  const off = [...new Set([...chatsOff(), ...chats.filter((conv) => !autoTranslateOn(conv))])].slice(-MOST_TOLD);
  const to = Object.fromEntries(
    chats.map((conv) => [conv, autoTranslateTarget(conv)] as const).filter(([, target]) => target),
  );
  RuzuCall.setTranslatePrefs(language, JSON.stringify({ off, to }));
}
onPrefsRestored.add('translation', tellModule);

export function setAutoTranslate(conv: string, on: boolean): void {
  writePref(`autoTr.${conv}`, on ? '1' : '0');
  const others = chatsOff().filter((id) => id !== conv);
  writePref(OFF, JSON.stringify((on ? others : [...others, conv]).slice(-MOST_OFF)));
  tellModule();
}

export function setAutoTranslateTarget(conv: string, target: string): void {
  writePref(`autoTrLang.${conv}`, target);
  tellModule();
}

export const shouldPrefetch = (before: string, next: string, onWifi: boolean): boolean =>
  !!before && !!next && before !== next && onWifi;

/** The language with which the app starts is not downloaded, only one that is chosen later. Without `ids` the chats stay. */
export function syncTranslatePrefs(next: string, ids?: readonly string[]): void {
  if (language && language !== next) {
    const isNow = shouldPrefetch(language, next, isOnWifi());
    waitsForWifi = isNow ? null : next;
    if (isNow) prefetch(next);
  }
  language = next;
  if (ids) chats = ids;
  tellModule();
}

onNetworkKnown(() => {
  if (waitsForWifi !== language || !isOnWifi()) return;
  waitsForWifi = null;
  prefetch(language);
});
