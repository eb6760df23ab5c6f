import { LANGUAGES } from '@/i18n/languages';

/** The language's own name, such as "Français". */
export const languageName = (code: string): string => LANGUAGES.find((one) => one.code === code)?.name ?? code;

/** All languages: the app's first, then French and English, the official languages of Cameroon. */
export const translateTargets = (lang: string): string[] => [
  ...new Set([lang, 'fr', 'en', ...LANGUAGES.map(({ code }) => code)]),
];
