/**
 * Per-chat settings of automatic translation. The companion module gets a copy, because it translates notifications.
 */
import { RuzuCall } from '@/foundation/phone/companion';
import { onPrefsRestored, readPref, writePref } from '@/foundation/stores/prefs';
import { isOnWifi, onNetworkKnown } from '@/media/dataMode';
import { prefetch } from './translatorPacks';

const OFF = 'autoTrOff';
const MAX_STORED_OFF = 500;
const MAX_SYNCED_OFF = 1000;

/** The app's language. Empty until the first sync with the companion module. */
let language = '';
let chats: readonly string[] = [];
let waitsForWifi: string | null = null;

export const autoTranslateOn = (conv: string): boolean => readPref(`autoTr.${conv}`, '1') !== '0';
/** Empty for the app's language. */
export const autoTranslateTarget = (conv: string): string => readPref(`autoTrLang.${conv}`, '');

function chatsOff(): string[] {
  try {
    const ids: unknown = JSON.parse(readPref(OFF, '[]'));
    return Array.isArray(ids) ? ids.filter((id) => typeof id === 'string') : [];
  } catch {
    return [];
  }
}

function syncModule(): void {
  if (!language) return;
  const off = [...new Set([...chatsOff(), ...chats.filter((conv) => !autoTranslateOn(conv))])].slice(-MAX_SYNCED_OFF);
  const to = Object.fromEntries(
    chats.map((conv) => [conv, autoTranslateTarget(conv)] as const).filter(([, target]) => target),
  );
  RuzuCall.setTranslatePrefs(language, JSON.stringify({ off, to }));
}
onPrefsRestored.add('translation', syncModule);

export function setAutoTranslate(conv: string, on: boolean): void {
  writePref(`autoTr.${conv}`, on ? '1' : '0');
  const others = chatsOff().filter((id) => id !== conv);
  writePref(OFF, JSON.stringify((on ? others : [...others, conv]).slice(-MAX_STORED_OFF)));
  syncModule();
}

export function setAutoTranslateTarget(conv: string, target: string): void {
  writePref(`autoTrLang.${conv}`, target);
  syncModule();
}

const shouldPrefetch = (before: string, next: string, onWifi: boolean): boolean =>
  !!before && !!next && before !== next && onWifi;

/**
 * Sends the settings to the companion module. Downloads a language pack only when the user changes the app's language,
 * not at start-up. Without `ids` the list of chats stays the same.
 */
export function syncTranslatePrefs(next: string, ids?: readonly string[]): void {
  if (language && language !== next) {
    const isNow = shouldPrefetch(language, next, isOnWifi());
    waitsForWifi = isNow ? null : next;
    if (isNow) prefetch(next);
  }
  language = next;
  if (ids) chats = ids;
  syncModule();
}

onNetworkKnown(() => {
  if (waitsForWifi !== language || !isOnWifi()) return;
  waitsForWifi = null;
  prefetch(language);
});
