/**
 * French has a space before these signs and inside its quotation marks. An ordinary one would let the sign begin the
 * next line.
 */
export const withFrenchSpaces = (text: string): string =>
  text.replace(/« | (?=[!?:;»])/g, (found) => found.replace(' ', '\u00a0'));

function spaced(texts: unknown): unknown {
  if (typeof texts === 'string') return withFrenchSpaces(texts);
  if (typeof texts === 'function') {
    return new Proxy(texts, { apply: (text, _, values) => spaced(text(...values)) });
  }
  if (Array.isArray(texts)) return texts.map(spaced);
  return texts && typeof texts === 'object' ? frenchTexts(texts) : texts;
}

/** A table with these spaces. Each text gets them when it is first read, because the start reads few of the thousands. */
export function frenchTexts<Texts extends object>(texts: Texts): Texts {
  const read = new Map<string | symbol, unknown>();
  return new Proxy(texts, {
    get(table, key) {
      if (!read.has(key)) read.set(key, Object.hasOwn(table, key) ? spaced(Reflect.get(table, key)) : undefined);
      return read.get(key);
    },
  });
}
