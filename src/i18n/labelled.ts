/** "Label: value". French has a non-breaking space before the colon. */
export const labelled = (label: string, value: string, lang: string): string =>
  `${label}${lang === 'fr' ? '\u00a0' : ''}: ${value}`;
