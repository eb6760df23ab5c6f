/**
 * Chooses the app's language and provides its texts to every screen. The user's choice is stored twice:
 * "ruzuvavi.lang" takes precedence, and the preference `appLang` is available synchronously for the very first frame.
 */
import { createContext, type ReactNode, useCallback, useContext, useEffect, useMemo, useRef, useState } from 'react';
import { showAlert } from '@/foundation/alerts';
import { flushPrefs, onPrefsRestored, readPref, writePref } from '@/foundation/stores/prefs';
import { device } from '@/platform/device';
import { keyValue } from '@/platform/keyValue';
import { layoutDirection } from '@/platform/layoutDirection';
import en, { type Dictionary } from './en';
import { type LanguagePack, packs } from './languagePacks';
import { isLang, isRtlLang, type Lang, type LangChoice } from './languages';
import { setTree } from './smallText';

export { isLang, LANGUAGES, type Lang, type LangChoice, type Language } from './languages';

export const LANG_KEY = 'ruzuvavi.lang';
/** Maximum time in ms that a reload for the other writing direction waits for the choice to be stored. */
const MAX_WRITE_WAIT_MS = 1000;

const dictionaries = new Map<string, Dictionary>([['en', en]]);

/** Whether the language has its own texts. Does not load them. */
export const isTranslated = (lang: Lang): boolean => lang === 'en' || lang in packs;

function addLanguage(lang: Lang, { dictionary, tree }: LanguagePack): void {
  if (tree) setTree(lang, tree);
  dictionaries.set(lang, dictionary);
}

const isLoaded = (lang: Lang): boolean => dictionaries.has(lang) || !(lang in packs);

/** Resolves when the texts are loaded. Rejects if a browser can't download them. */
export async function loadLanguage(lang: Lang): Promise<void> {
  if (!isLoaded(lang)) addLanguage(lang, await packs[lang]!());
}

/** The dictionary of a language, or English until it is loaded. A loaded language always gives the same object. */
export function stringsFor(lang: string): Dictionary {
  if (!dictionaries.has(lang) && isLang(lang)) {
    const pack = packs[lang]?.();
    if (pack instanceof Promise) pack.then((loaded) => addLanguage(lang, loaded)).catch(() => {});
    else if (pack) addLanguage(lang, pack);
  }
  return dictionaries.get(lang) ?? en;
}

/** The first of the phone's languages that the app supports. */
export function phoneLanguage(): Lang {
  for (const locale of device.locales()) {
    const code = locale.language.toLowerCase();
    if (isLang(code)) return code;
  }
  return 'en';
}

function languageOf(choice: LangChoice): Lang {
  return choice === 'auto' ? phoneLanguage() : choice;
}

/** The language of the very first frame. */
export const firstLanguage = (): Lang => languageOf(asChoice(readPref('appLang', '')));

function asChoice(stored: string | null): LangChoice {
  return isLang(stored) ? stored : 'auto';
}

/** The current language, for code outside of components. */
export async function appLanguage(): Promise<Lang> {
  const stored = await keyValue.getItem(LANG_KEY).catch(() => null);
  return languageOf(asChoice(stored));
}

/**
 * Sets the layout to the writing direction of the language. The phone needs a reload for this, the browser does not.
 */
async function followDirection(lang: Lang, stored: Promise<unknown>): Promise<void> {
  if (!layoutDirection.setRightToLeft(isRtlLang(lang))) return;
  // A reload before the end of the write would bring back the old language, which would turn the layout again.
  await Promise.race([stored, new Promise((done) => setTimeout(done, MAX_WRITE_WAIT_MS))]);
  // The first frame after the reload uses the preference and would force the old direction.
  flushPrefs();
  await layoutDirection.reloadApp().catch(() => {});
}

interface LanguageContext {
  lang: Lang;
  choice: LangChoice;
  setLang: (choice: LangChoice) => void;
  t: Dictionary;
}

const Context = createContext<LanguageContext | null>(null);

export function LanguageProvider({ children }: { children: ReactNode }) {
  const [choice, setChoice] = useState<LangChoice>(() => {
    const first = asChoice(readPref('appLang', ''));
    // The first render already needs the direction, and a browser renders those parts only once.
    layoutDirection.setRightToLeft(isRtlLang(languageOf(first)));
    return first;
  });
  const latest = useRef<LangChoice>(choice);

  useEffect(() => {
    let mounted = true;
    const read = () => {
      const before = latest.current;
      // A language that the user has chosen in the meantime stays.
      const isWanted = () => mounted && latest.current === before;
      keyValue.getItem(LANG_KEY).then(
        (text) => {
          if (!isWanted()) return;
          const stored = asChoice(text);
          const show = () => isWanted() && setChoice(stored);
          if (isLoaded(languageOf(stored))) show();
          else loadLanguage(languageOf(stored)).then(show, show);
          if (readPref('appLang', '') !== stored) writePref('appLang', stored);
          followDirection(languageOf(stored), Promise.resolve());
        },
        () => {},
      );
    };
    read();
    const stop = onPrefsRestored.add('language', read);
    return () => {
      mounted = false;
      stop();
    };
  }, []);

  const setLang = useCallback((next: LangChoice) => {
    latest.current = next;
    const lang = languageOf(next);
    const change = () => {
      // The texts of an earlier choice may arrive later.
      if (latest.current !== next) return;
      setChoice(next);
      const stored = keyValue.setItem(LANG_KEY, next).catch(() => {});
      writePref('appLang', next);
      followDirection(lang, stored);
    };
    if (isLoaded(lang)) change();
    else loadLanguage(lang).then(change, () => showAlert('', stringsFor(firstLanguage()).loadError));
  }, []);

  const lang = useMemo(() => languageOf(choice), [choice]);
  useEffect(() => device.setPageLanguage(lang), [lang]);
  const value = useMemo(() => ({ lang, choice, setLang, t: stringsFor(lang) }), [lang, choice, setLang]);
  return <Context.Provider value={value}>{children}</Context.Provider>;
}

export function useI18n(): LanguageContext {
  const value = useContext(Context);
  if (!value) throw new Error('useI18n must be used inside LanguageProvider');
  return value;
}
