const COMMAS: Partial<Record<string, string>> = { ar: '، ', ja: '、', zh: '、' };

/** "Awa, Dan, Chantal" with the comma of the language. */
export const listed = (parts: readonly string[], lang: string): string => parts.join(COMMAS[lang] ?? ', ');

/** Spanish is missing, because its "y" becomes "e" before some names. */
const ANDS: Partial<Record<string, string>> = {
  de: 'und',
  en: 'and',
  fr: 'et',
  hi: 'और',
  id: 'dan',
  it: 'e',
  nl: 'en',
  pl: 'i',
  pt: 'e',
  ru: 'и',
  sw: 'na',
  tr: 've',
  uk: 'та',
  vi: 'và',
};

/** "Awa, Dan and Chantal", for names within a sentence. */
export function listedWithAnd(parts: readonly string[], lang: string): string {
  const and = ANDS[lang];
  if (!and || parts.length < 2) return listed(parts, lang);
  return `${listed(parts.slice(0, -1), lang)} ${and} ${parts[parts.length - 1]}`;
}

const STOPS: Partial<Record<string, string>> = { hi: '। ', ja: '。', zh: '。' };

/** "Fee: 3%. Ruzuvavi keeps it" with the full stop of the language. The second text brings its own. */
export const followed = (first: string, next: string, lang: string): string => first + (STOPS[lang] ?? '. ') + next;

/** "Welcome back, Awa". Chinese has another comma here than in a list. */
export const greeted = (greeting: string, name: string, lang: string): string =>
  lang === 'zh' ? `${greeting}，${name}` : listed([greeting, name], lang);
