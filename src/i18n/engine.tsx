/**
 * Decides in which language the app speaks and hands its texts to every screen. Owns the choice of language, stored
 * twice: "ruzuvavi.lang" is the one that wins, the preference `appLang` serves the very first frame.
 */
import { createContext, type ReactNode, useCallback, useContext, useEffect, useMemo, useState } from 'react';
import { flushPrefs, readPref, writePref } from '@/foundation/stores/prefs';
import { device } from '@/platform/device';
import { keyValue } from '@/platform/keyValue';
import { layoutDirection } from '@/platform/layoutDirection';
import type { Dictionary } from './en';
import { isLang, isRtlLang, type Lang, type LangChoice } from './languages';

export { isLang, LANGUAGES, type Lang, type LangChoice, type Language } from './languages';

const LANG_KEY = 'ruzuvavi.lang';
/** The longest that a reload for the other writing direction waits for the choice to be stored. */
const WRITE_WAIT = 1000;

/** Each is loaded when it is first asked for: most people see only one. */
const loaders: Partial<Record<Lang, () => Dictionary>> = {
  en: () => (require('./en') as typeof import('./en')).default,
  fr: () => (require('./fr') as typeof import('./fr')).default,
};
const dictionaries = new Map<string, Dictionary>();

/** Whether the language has texts of its own; asking builds none of them. */
export const isTranslated = (lang: Lang): boolean => lang in loaders;

/** The dictionary of a language; English when it has none or it can't be built. Always the same object for a language. */
export function stringsFor(lang: string): Dictionary {
  const known = dictionaries.get(lang);
  if (known) return known;
  let built: Dictionary | undefined;
  try {
    built = isLang(lang) ? loaders[lang]?.() : undefined;
  } catch (error) {
    console.error(`The texts of "${lang}" could not be built`, error);
  }
  const dictionary = built ?? stringsFor('en');
  dictionaries.set(lang, dictionary);
  return dictionary;
}

/** The first of the phone's languages that the app speaks. */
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

function asChoice(stored: string | null): LangChoice {
  return isLang(stored) ? stored : 'auto';
}

/** The language in force, for code outside the screens. */
export async function appLanguage(): Promise<Lang> {
  const stored = await keyValue.getItem(LANG_KEY).catch(() => null);
  return languageOf(asChoice(stored));
}

/** Turns the layout to the writing direction of the language; the phone needs a reload for it, the browser does not. */
async function followDirection(lang: Lang, stored: Promise<unknown>): Promise<void> {
  if (!layoutDirection.setRightToLeft(isRtlLang(lang))) return;
  // A reload that overtakes the write would bring the old language back, which would turn the layout again.
  await Promise.race([stored, new Promise((done) => setTimeout(done, WRITE_WAIT))]);
  // The first frame after the reload goes by the preference, and would force the old direction.
  flushPrefs();
  await layoutDirection.reloadApp().catch(() => {});
}

export interface LanguageContext {
  lang: Lang;
  choice: LangChoice;
  setLang: (choice: LangChoice) => void;
  t: Dictionary;
}

const Context = createContext<LanguageContext | null>(null);

export function LanguageProvider({ children }: { children: ReactNode }) {
  const [choice, setChoice] = useState<LangChoice>(() => {
    const first = asChoice(readPref('appLang', ''));
    // What is drawn first asks for the direction already, and a browser draws it only once.
    layoutDirection.setRightToLeft(isRtlLang(languageOf(first)));
    return first;
  });

  useEffect(() => {
    let mounted = true;
    keyValue.getItem(LANG_KEY).then(
      (text) => {
        if (!mounted) return;
        const stored = asChoice(text);
        setChoice(stored);
        if (readPref('appLang', '') !== stored) writePref('appLang', stored);
        followDirection(languageOf(stored), Promise.resolve());
      },
      () => {},
    );
    return () => {
      mounted = false;
    };
  }, []);

  const setLang = useCallback((next: LangChoice) => {
    const lang = languageOf(next);
    stringsFor(lang);
    setChoice(next);
    const stored = keyValue.setItem(LANG_KEY, next).catch(() => {});
    writePref('appLang', next);
    followDirection(lang, stored);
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
