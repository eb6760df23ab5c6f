/*
 * Tests which language the provider starts with, whether a fresh choice survives a slow storage
 * read, and when a change of writing direction reloads the app. Fake timers run in every test, so
 * timeouts move on only through `pass`. `start` seeds the languages and stores, renders the hook
 * and returns the language of the first render beside the live result.
 */
import { act, cleanup, renderHook } from '@testing-library/react';
import { readPref, writePref } from '@/foundation/stores/prefs';
import { keyValue } from '@/platform/keyValue';
import { layoutDirection } from '@/platform/layoutDirection';
import { secureItems } from '@/platform/secureItems';
import { appLanguage, LanguageProvider, useI18n } from './engine';

const KEY = 'ruzuvavi.lang';
/**
 * Even 0 ms lets pending promise callbacks run, inside `act` so that React applies their updates.
 */
const pass = (ms: number) => act(() => jest.advanceTimersByTimeAsync(ms));

/**
 * Seeds before rendering, because the provider reads the preference in its first render and
 * storage in its first effect.
 */
async function start(phone: string[], preference = '', stored?: string) {
  jest.spyOn(navigator, 'languages', 'get').mockReturnValue(phone);
  writePref('appLang', preference);
  await (stored === undefined ? keyValue.removeItem(KEY) : keyValue.setItem(KEY, stored));
  const { result } = renderHook(useI18n, { wrapper: LanguageProvider });
  const first = result.current.lang;
  await pass(0);
  return { result, first };
}

beforeEach(() => jest.useFakeTimers());
afterEach(() => {
  cleanup();
  jest.restoreAllMocks();
  jest.useRealTimers();
});

// The last three columns are the first language, the settled language and the choice. In "a
// restored choice" the preference draws `en`, then the stored `fr` replaces it.
test.each([
  ['a French phone', ['fr-CM', 'en'], '', undefined, 'fr', 'fr', 'auto'],
  ['a first language that the app does not support', ['he', 'PT-BR'], '', undefined, 'pt', 'pt', 'auto'],
  ['no supported language', ['he'], 'klingon', 'klingon', 'en', 'en', 'auto'],
  ['a restored choice', ['en'], 'en', 'fr', 'en', 'fr', 'fr'],
  ['a preference without a stored choice', ['fr'], 'de', undefined, 'de', 'fr', 'auto'],
])('the app starts in the right language: %s', async (_, phone, preference, stored, first, lang, choice) => {
  const app = await start(phone, preference, stored);
  expect([app.first, app.result.current.lang, await appLanguage()]).toEqual([first, lang, lang]);
  expect([app.result.current.choice, readPref('appLang', '')]).toEqual([choice, choice]);
});

test('a language chosen while the stored one is still read stays', async () => {
  // The read answers `de` after 100 ms, when `fr` is already chosen, and must be ignored.
  jest.spyOn(keyValue, 'getItem').mockImplementation(() => new Promise((done) => setTimeout(done, 100, 'de')));
  const { result } = await start(['en']);
  act(() => result.current.setLang('fr'));
  await pass(200);
  expect([result.current.lang, readPref('appLang', '')]).toEqual(['fr', 'fr']);
});

test('a browser changes texts and direction at once and never reloads', async () => {
  const reload = jest.spyOn(layoutDirection, 'reloadApp');
  const { result } = await start(['en']);
  act(() => result.current.setLang('ar'));
  await pass(0);
  expect(document.documentElement.dir).toBe('rtl');
  act(() => result.current.setLang('fr'));
  await pass(0);
  expect([result.current.t.back, document.documentElement.dir]).toEqual(['Retour', 'ltr']);
  // Outlasts the engine's one-second wait, so a delayed reload would show up.
  await pass(2000);
  expect(reload).not.toHaveBeenCalled();
});

test.each([
  ['once the choice is stored', 300, 300],
  ['after a second when storing hangs', 60_000, 1000],
])('a phone reloads for the other direction %s', async (_, storing, waited) => {
  // Returning `on` makes Arabic report a needed reload, as on a phone.
  jest.spyOn(layoutDirection, 'setRightToLeft').mockImplementation((on) => on);
  const found: (string | null)[] = [];
  jest.spyOn(layoutDirection, 'reloadApp').mockImplementation(async () => {
    // Records the saved preference at the moment of the reload, which proves it was flushed
    // before.
    found.push(secureItems.get('ruzuvavi.appLang'));
  });
  const { result } = await start(['en']);
  await pass(500);
  jest.spyOn(keyValue, 'setItem').mockImplementation(() => new Promise((done) => setTimeout(done, storing)));
  act(() => result.current.setLang('ar'));
  await pass(waited - 1);
  expect(found).toEqual([]);
  await pass(1);
  expect(found).toEqual(['ar']);
});
