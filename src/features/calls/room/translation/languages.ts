/** Which languages phones recognise and speak, and which the interpreter knows. */

const SPEECH_TAGS: Readonly<Record<string, string>> = {
  en: 'en-US',
  fr: 'fr-FR',
  es: 'es-ES',
  pt: 'pt-BR',
  it: 'it-IT',
  de: 'de-DE',
  nl: 'nl-NL',
  pl: 'pl-PL',
  ru: 'ru-RU',
  tr: 'tr-TR',
  ar: 'ar-SA',
  hi: 'hi-IN',
  zh: 'cmn-Hans-CN',
  ja: 'ja-JP',
  ko: 'ko-KR',
  vi: 'vi-VN',
  id: 'id-ID',
  sw: 'sw-KE',
  uk: 'uk-UA',
};

export const canSpeak = (lang: string): boolean => Object.hasOwn(SPEECH_TAGS, lang);
export const speechTag = (lang: string): string => (canSpeak(lang) ? SPEECH_TAGS[lang]! : 'en-US');

const INTERPRETER_LANGS: readonly string[] = [
  'es',
  'pt',
  'fr',
  'ja',
  'ru',
  'zh',
  'de',
  'ko',
  'hi',
  'id',
  'vi',
  'it',
  'en',
];
/** The interpreter is paid for by the minute and language. */
const MOST_TARGETS = 3;

/** Who speaks another language gets English, and translates that on their own phone. */
export const interpreterLang = (lang: string): string => (INTERPRETER_LANGS.includes(lang) ? lang : 'en');

export function interpreterTargets(theirs: Iterable<string>, own: string): string[] {
  const others = [...theirs].filter((lang) => lang && lang !== own);
  return [...new Set(others.map(interpreterLang))].sort().slice(0, MOST_TARGETS);
}
