/** "Label: value". French sets the colon off, by a blank that no line breaks at. */
export const labelled = (label: string, value: string, lang: string): string =>
  `${label}${lang === 'fr' ? '\u00a0' : ''}: ${value}`;
