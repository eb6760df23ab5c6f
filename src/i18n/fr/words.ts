/** What French does to the words beside a value. */

/** The "s" of the plural, for more than one: "0 personne", "1 personne", "2 personnes". */
export const s = (count: number) => (count > 1 ? 's' : '');

/** The number in a text that the app formatted for French: "1 234", where the blank is U+202F, or "0,5". */
export const numberIn = (text: string) => Number(text.replace(/[^\d,]/g, '').replace(',', '.'));

/** "de" before a name: "de Brice", "d'Awa". */
export const de = (name: string) => (/^[aàâäeéèêëiîïoôöœuùûü]/i.test(name) ? `d'${name}` : `de ${name}`);
