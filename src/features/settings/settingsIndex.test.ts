import type { Dictionary } from '@/i18n/en';
import { loadLanguage, stringsFor } from '@/i18n/engine';
import { smallText } from '@/i18n/smallText';
import { searchSettings, settingEntries, type TitleKey } from './settingsIndex';

beforeAll(() => loadLanguage('fr'));

const textIn = (lang: string) => (key: TitleKey) => {
  const text = stringsFor(lang)[key as keyof Dictionary];
  return typeof text === 'string' ? text : smallText(lang, key, '');
};
const search = (lang: string, query: string, hasBusiness = false) =>
  searchSettings(settingEntries(hasBusiness, lang), textIn(lang), query).map(({ key }) => key);

test.each([
  ['en', 'ticks', ['readReceipts']],
  ['en', ' LAST  seen ', ['lastSeenOnline']],
  ['en', 'backup', ['backupCode', 'backupPassword', 'chatBackup', 'backupFrequency']],
  ['en', 'backup nonsense', []],
  ['en', '  ', []],
  ['fr', 'sonnerie', ['messageSound', 'ringWhenClosed', 'xSilence']],
  ['fr', 'theme SOMBRE', ['theme']],
  ['fr', "fond d'écran", ['defaultChatTheme']],
  ['fr', 'dark', ['theme']],
])('In %s, "%s" finds the right settings, best matches first', (lang, query, found) => {
  expect(search(lang, query)).toEqual(found);
});

test('Every setting can be found by its title, in English and French', () => {
  for (const lang of ['en', 'fr']) {
    for (const { key } of settingEntries(true, lang)) expect(search(lang, textIn(lang)(key), true)).toContain(key);
  }
});
