const COMMAS: Partial<Record<string, string>> = { ar: '، ', ja: '、', zh: '、' };

/** "Awa, Dan, Chantal" with the comma of the language. */
export const listed = (parts: readonly string[], lang: string): string => parts.join(COMMAS[lang] ?? ', ');

const STOPS: Partial<Record<string, string>> = { hi: '। ', ja: '。', zh: '。' };

/** "Fee: 3%. Ruzuvavi keeps it" with the full stop of the language. The second text brings its own. */
export const followed = (first: string, next: string, lang: string): string => first + (STOPS[lang] ?? '. ') + next;

/** "Welcome back, Awa". Chinese has another comma here than in a list. */
export const greeted = (greeting: string, name: string, lang: string): string =>
  lang === 'zh' ? `${greeting}，${name}` : listed([greeting, name], lang);
