/** The languages of the app in the order of its menus, each by its own name. */
export const LANGUAGES = [
  { code: 'en', name: 'English', rtl: false },
  { code: 'fr', name: 'Français', rtl: false },
  { code: 'es', name: 'Español', rtl: false },
  { code: 'pt', name: 'Português', rtl: false },
  { code: 'de', name: 'Deutsch', rtl: false },
  { code: 'it', name: 'Italiano', rtl: false },
  { code: 'nl', name: 'Nederlands', rtl: false },
  { code: 'pl', name: 'Polski', rtl: false },
  { code: 'ru', name: 'Русский', rtl: false },
  { code: 'uk', name: 'Українська', rtl: false },
  { code: 'tr', name: 'Türkçe', rtl: false },
  { code: 'ar', name: 'العربية', rtl: true },
  { code: 'zh', name: '中文', rtl: false },
  { code: 'hi', name: 'हिन्दी', rtl: false },
  { code: 'ja', name: '日本語', rtl: false },
  { code: 'ko', name: '한국어', rtl: false },
  { code: 'id', name: 'Bahasa Indonesia', rtl: false },
  { code: 'vi', name: 'Tiếng Việt', rtl: false },
  { code: 'sw', name: 'Kiswahili', rtl: false },
] as const;

export type Lang = (typeof LANGUAGES)[number]['code'];
/** The user's choice: a language, or "auto" for the phone's own. */
export type LangChoice = 'auto' | Lang;

export interface Language {
  code: Lang;
  name: string;
  rtl: boolean;
}

export function isLang(value: unknown): value is Lang {
  return LANGUAGES.some((language) => language.code === value);
}

export function isRtlLang(lang: Lang): boolean {
  return LANGUAGES.some((language) => language.code === lang && language.rtl);
}
