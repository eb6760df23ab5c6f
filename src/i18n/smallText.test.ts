import { deskTexts } from './screenTables/desk';
import { FAQ, faqFor } from './screenTables/faq';
import { localDict, setTree, smallText } from './smallText';
import type { Tree } from './types';

const german = {
  desk: { hello: 'Willkommen zurück', items: '{0} Artikel' } as Tree['desk'],
  small: { hrOpen: 'Geöffnet bis {t}' },
  faq: { a3: 'Unter Ich.' },
};
setTree('de', german);

test.each([
  ['en', 'hrOpen', 'Open now · until {t}'],
  ['fr', 'hrOpen', "Ouvert · jusqu'à {t}"],
  ['de', 'hrOpen', 'Geöffnet bis {t}'],
  ['de', 'contactJoinedOne', '{name} is now on Ruzuvavi'],
  ['pl', 'hrOpen', 'Open now · until {t}'],
  ['xx', 'hrOpen', 'Open now · until {t}'],
  ['fr', 'c_unheard_of', 'my own'],
  // A category may have any name, even that of a built-in property.
  ['en', 'constructor', 'my own'],
])('in "%s" the small text "%s" is "%s"', (lang, key, text) => {
  expect(smallText(lang, key, 'my own')).toBe(text);
});

test("a screen's own texts are in its language, or in English where the translation is missing", () => {
  const texts = localDict('desk', deskTexts, 'de');
  expect([texts.hello, texts.items(1), texts.items(5), texts.quick]).toEqual([
    'Willkommen zurück',
    '1 Artikel',
    '5 Artikel',
    'Quick actions',
  ]);
  expect(localDict('desk', deskTexts, 'de')).toBe(texts);
  expect(localDict('desk', deskTexts, 'fr').hello).toBe(deskTexts.fr.hello);
  expect(localDict('desk', deskTexts, 'pl')).toBe(deskTexts.en);
});

test('an untranslated help answer is in English, next to translated ones', () => {
  expect(faqFor('de')).toEqual(FAQ.en.map((item, i) => (i === 3 ? { ...item, a: 'Unter Ich.' } : item)));
  expect(faqFor('pl')).toEqual(FAQ.en);
});
