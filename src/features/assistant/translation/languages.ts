import { LANGUAGES } from '@/i18n/languages';

/** A language in its own words. */
export const languageName = (code: string): string => LANGUAGES.find((one) => one.code === code)?.name ?? code;

/** The app's own language first, then the two of Cameroon. */
export const translateTargets = (lang: string): string[] => [
  ...new Set([lang, 'fr', 'en', ...LANGUAGES.map(({ code }) => code)]),
];
