/*
 * Runs the translation engine, its result store, the language packs and the chat hooks against a
 * scripted phone, and checks returned texts, raised alerts, stored preferences and what the phone
 * was asked. Each test swaps the phone's behaviour, calls the real code and moves a fake clock
 * past its time limits. The modules under test keep caches, blocks and a queue at module level,
 * which outlive a single test. The setup therefore switches to a new account and empties the logs,
 * and the teardown lifts remaining blocks.
 */
import { act, renderHook } from '@testing-library/react';
import type { OpenChat } from '@/features/chat';
import { attachAlertHost } from '@/foundation/alerts';
import { setActiveUid } from '@/foundation/stores/account';
import { readPref, writePref } from '@/foundation/stores/prefs';
import en from '@/i18n/en';
import { indexMessages, removeMessages } from '@/messaging/searchIndex';
import type { Message } from '@/messaging/types';
import type { NativeModule } from '../../../../modules/ruzu-call';
import { message } from '../../../../tests/support/testMessages';
import { translateInto, useTranslatedTexts } from './chatTranslation';
import { setAutoTranslate, setAutoTranslateTarget, syncTranslatePrefs } from './choices';
import { autoTranslate, savedTranslation, transcribe, translate } from './engine';
import { forgetResults } from './results';
import { downloadPack, missingPack } from './translatorPacks';
import { useAutoTranslation } from './useAutoTranslation';

/**
 * The three arrays log what the phone was asked, and the two functions are its replaceable
 * behaviour. Tests change them on this one object, so the mock must look them up at call time.
 */
interface Phone {
  asked: string[];
  told: string[];
  downloads: string[];
  translate(text: string, lang: string): Promise<string>;
  download(lang: string): Promise<boolean>;
}

/** Replaces the native module. */
jest.mock('../../../../modules/ruzu-call', () => {
  // Created inside the factory because Jest hoists `jest.mock` above the imports, before outer
  // constants have values. Returning it next to the module gives the tests the same object.
  const phone = { asked: [], told: [], downloads: [] } as unknown as Phone;
  const nativeModule: NativeModule = {
    translate(text, lang) {
      phone.asked.push(text);
      return phone.translate(text, lang);
    },
    downloadTranslation(lang, inBackground) {
      phone.downloads.push(`${lang} ${inBackground ? 'ahead' : 'asked for'}`);
      return phone.download(lang);
    },
    // Voice files go through `phone.translate` too, so `fails` breaks both features at once. They
    // are not logged in `asked`. The blank answer for "silence" is trimmed to nothing, which makes
    // the engine use its text for an empty transcript.
    transcribe: async (file, locale) => (file === 'silence' ? ' ' : phone.translate(file, locale)),
    setTranslatePrefs: (lang, choices) => void phone.told.push(`${lang} ${choices}`),
  };
  return { nativeModule, phone };
});
const { phone } = jest.requireMock<{ phone: Phone }>('../../../../modules/ruzu-call');

const alerts: (string | undefined)[] = [];
attachAlertHost((...raised) => void alerts.push(...raised.map((alert) => alert.message)));

/**
 * An empty `code` makes the engine fall back to the error's message, so both ways of reporting an
 * error can be tested.
 */
const fails = (code: string, text = code) => {
  phone.translate = () => Promise.reject(Object.assign(new Error(text), { code }));
};
const works = () => {
  phone.translate = async (text, lang) => (text === 'OK' ? 'SAME' : `${text} (${lang})`);
};

let accounts = 0;
beforeEach(() => {
  // Must come before any engine call, so that retry blocks and timeouts are created on the fake
  // clock.
  jest.useFakeTimers();
  // A new account per test starts with an empty cache.
  setActiveUid(`person ${++accounts}`);
  works();
  phone.download = async () => true;
  // Emptied in place, because the alert host and the mock hold on to these same arrays.
  for (const notes of [alerts, phone.asked, phone.told, phone.downloads]) notes.length = 0;
});
afterEach(async () => {
  // A successful download lifts the blocks of all languages and resets `missingPack`. Blocks for a
  // missing pack have no timer, so the next test that uses the same key would otherwise never
  // reach the phone. `unsupported` is not reset.
  await downloadPack('fr');
  jest.useRealTimers();
});

test('a text is translated only once, and "already in this language" is shown only once', async () => {
  expect(await translate('1', 'Salut', 'en', en)).toBe('Salut (en)');
  expect(await translate('1', 'Salut', 'en', en)).toBe('Salut (en)');
  // The phone answers "SAME" for "OK", which is saved as "". The second call finds that "", which
  // differs from undefined, and returns before the alert.
  expect([await translate('2', 'OK', 'en', en), await translate('2', 'OK', 'en', en)]).toEqual(['', '']);
  expect(alerts).toEqual([en.alreadyInLanguage]);
  expect(phone.asked).toEqual(['Salut', 'OK']);
  expect(await transcribe('3', 'silence', 'en', en)).toBe(en.transcriptEmpty);
});

test.each([
  ['E_UNSUPPORTED', en.translateUnsupported, en.transcribeUnsupported],
  ['E_NEEDS_DOWNLOAD', en.translateDownloadFailed, en.transcribeFailed],
  ['E_LANGUAGE', en.translateLanguage, en.transcribeLanguage],
  ['', en.translateFailed, en.transcribeFailed],
])('a requested translation that fails with "%s" shows an alert and can be retried', async (code, ofText, ofVoice) => {
  fails(code);
  // Both calls can use key "1" because translations and transcripts are stored in separate maps. A
  // failure saves nothing, so the retry reaches the phone.
  expect([await translate('1', 'Salut', 'en', en), await transcribe('1', 'note', 'en', en)]).toEqual([null, null]);
  expect(alerts).toEqual([ofText, ofVoice]);
  works();
  expect(await translate('1', 'Salut', 'en', en)).toBe('Salut (en)');
});

// "E_NEEDS_DOWNLOAD:fr:x" yields "fr", the part after the first colon, while "no pack" has no such
// part and yields "und". An unknown source is saved as "". An unknown target instead marks the
// whole language as unsupported for the rest of the run, hence the otherwise unused "xx".
test.each<[code: string, text: string, lang: string, answer: string | null, missing: string | null, after30s: boolean]>(
  [
    ['', 'E_NEEDS_DOWNLOAD:fr:x', 'en', null, 'fr', false],
    ['E_NEEDS_DOWNLOAD', 'no pack', 'en', null, 'und', false],
    ['E_BROKEN', 'broken', 'en', null, null, true],
    ['E_LANGUAGE', 'unknown source', 'en', '', null, false],
    ['E_LANGUAGE', 'unknown target', 'xx', '', null, false],
  ],
)('an automatic translation that fails with "%s: %s" shows no alert', async (...row) => {
  const [code, text, lang, answer, missing, after30s] = row;
  fails(code, text);
  expect(await autoTranslate('1:', 'Salut', lang)).toBe(answer);
  expect(missingPack.get()).toBe(missing);
  works();
  await autoTranslate('1:', 'Salut', lang);
  expect(phone.asked).toHaveLength(1);
  // Exactly the retry delay of a general failure. A block for a missing pack has no timer and
  // survives this.
  jest.advanceTimersByTime(30_000);
  await autoTranslate('1:', 'Salut', lang);
  expect(phone.asked).toHaveLength(after30s ? 2 : 1);
  expect(alerts).toEqual([]);
  if (!missing) return;
  await downloadPack(missing);
  expect([missingPack.get(), await autoTranslate('1:', 'Salut', lang)]).toEqual([null, 'Salut (en)']);
});

test('a translation that hangs delays the next one by at most 12 seconds', async () => {
  phone.translate = () => new Promise(() => {});
  // Both calls join one queue, so the second reaches the phone only once the first has timed out.
  // At 11.9 s it is still waiting, at 12.1 s it has run.
  const [first, second] = [autoTranslate('1:', 'Salut', 'en'), autoTranslate('2:', 'Bonjour', 'en')];
  await jest.advanceTimersByTimeAsync(11_900);
  expect(phone.asked).toEqual(['Salut']);
  works();
  await jest.advanceTimersByTimeAsync(200);
  expect([await first, await second]).toEqual([null, 'Bonjour (en)']);
});

test('no translation or transcript of a deleted or disappeared message stays on the device', async () => {
  setActiveUid('eve');
  // Stored as "en:deleted:2025-03-01T10:00:00Z". The store splits keys at colons and compares
  // every part with the deleted ids, so the colons in the time do no harm.
  await autoTranslate('deleted:2025-03-01T10:00:00Z', 'Salut', 'en');
  await autoTranslate('disappeared:', 'Bonjour', 'en');
  await transcribe('disappeared', 'note', 'en', en);
  await autoTranslate('other:', 'Merci', 'en');
  let answer = (_: string) => {};
  phone.translate = () => new Promise((resolve) => (answer = resolve));
  const late = translate('late:', 'Adieu', 'en', en);
  // "late" is deleted while its translation is still running. Its id is remembered, so the answer
  // that follows is not saved.
  indexMessages(['deleted', 'late'].map((id) => message(id, '', { kind: 'deleted' })));
  removeMessages('chat', ['disappeared']);
  answer('Farewell');
  await late;
  expect(JSON.parse(readPref('translations.eve', ''))).toEqual({ 'en:other:': 'Merci (en)' });
  expect(JSON.parse(readPref('transcripts.eve', ''))).toEqual({});
});

test('translations and transcripts of one account are invisible to others', async () => {
  setActiveUid('ada');
  await autoTranslate('1:', 'Salut', 'en');
  let answer = (_: string) => {};
  phone.translate = () => new Promise((resolve) => (answer = resolve));
  const late = translate('2', 'Bonjour', 'en', en);
  const waiting = [autoTranslate('3:', 'Merci', 'en'), autoTranslate('4:', 'Adieu', 'en')];
  // The queued jobs noted "ada" when they were requested but start only after this switch, so they
  // resolve to null without asking the phone. The running request still returns its answer to the
  // caller, but it isn't saved.
  setActiveUid('ben');
  answer('Good day');
  await jest.advanceTimersByTimeAsync(12_000);
  expect([await late, ...(await Promise.all(waiting))]).toEqual(['Good day', null, null]);
  expect(phone.asked).not.toContain('Adieu');
  expect(['1:', '2'].map((key) => savedTranslation(key, 'en'))).toEqual([undefined, undefined]);
  setActiveUid(null);
  expect(await autoTranslate('5:', 'Oui', 'en')).toBeNull();

  setActiveUid('ada');
  works();
  expect(['1:', '2'].map((key) => savedTranslation(key, 'en'))).toEqual(['Salut (en)', undefined]);
  // With "1:" already stored, these make 301 entries, one above the limit of 300. Only the oldest,
  // "1:", is dropped.
  for (let i = 0; i < 300; i++) await translate(`more ${i}`, 'Salut', 'en', en);
  expect(savedTranslation('1:', 'en')).toBeUndefined();
  expect(savedTranslation('more 0', 'en')).toBe('Salut (en)');
  forgetResults('ada');
  expect([savedTranslation('more 0', 'en'), readPref('translations.ada', '')]).toEqual([undefined, '']);
});

test('the companion module gets every settings change, and a newly chosen language is downloaded', async () => {
  syncTranslatePrefs('en', ['a', 'b', 'c']);
  setAutoTranslate('b', false);
  setAutoTranslateTarget('c', 'sw');
  expect(phone.told.at(-1)).toBe('en {"off":["b"],"to":{"c":"sw"}}');
  expect(phone.downloads).toEqual([]);
  syncTranslatePrefs('fr');
  syncTranslatePrefs('fr', ['c']);
  expect(phone.downloads).toEqual(['fr ahead']);
  expect(phone.told.at(-1)).toBe('fr {"off":["b"],"to":{"c":"sw"}}');
  // Valid JSON of the wrong shape. The next change is expected to start from an empty list, so "b"
  // is gone from it.
  writePref('autoTrOff', '{"not":"a list"}');
  setAutoTranslate('c', false);
  expect(phone.told.at(-1)).toBe('fr {"off":["c"],"to":{"c":"sw"}}');
});

describe('in an open chat', () => {
  const openChat = (conv: string) => {
    const state = {};
    const chat = (...messages: Message[]) =>
      ({
        conv,
        state,
        messages,
        messagesById: new Map(messages.map((one) => [one.id, one])),
        myId: 'ada',
        lang: 'en',
        room: { serverLoaded: true },
      }) as unknown as OpenChat;
    const view = renderHook(
      (now: OpenChat) => {
        useAutoTranslation(now);
        return useTranslatedTexts(now);
      },
      { initialProps: chat(message('1', 'Salut')) },
    );
    return {
      chat,
      // Reduces each entry to its first value: the translated text, or `true` while the message is
      // held back.
      texts: () => Object.fromEntries([...view.result.current].map(([id, one]) => [id, Object.values(one)[0]])),
      async show(...messages: Message[]) {
        view.rerender(chat(...messages));
      },
    };
  };
  // `pass(0)` lets pending promises and the React updates they cause finish without moving the
  // clock.
  const pass = (ms: number) => act(() => jest.advanceTimersByTimeAsync(ms));

  test('a new message stays hidden briefly until it is translated, an edited one is translated again, and a deleted one shows none', async () => {
    const { texts, show, chat } = openChat('patient');
    await pass(0);
    expect(texts()).toEqual({ 1: 'Salut (en)' });

    let answer = (_: string) => {};
    phone.translate = () => new Promise((resolve) => (answer = resolve));
    const old = message('1', 'Salut');
    // Newest first. Message 1 is already known, so the two above it count as new, but only 2 is
    // held back because 3 is the reader's own.
    await show(message('3', 'Merci', { sender_id: 'ada' }), message('2', 'Demain'), old);
    expect(texts()).toEqual({ 1: 'Salut (en)', 2: true });
    // The hold ends after 2500 ms and the original appears. The request goes on, so its later
    // answer is still shown.
    await pass(2500);
    expect(texts()).toEqual({ 1: 'Salut (en)' });
    answer('Tomorrow');
    await pass(0);
    expect(texts()).toEqual({ 1: 'Salut (en)', 2: 'Tomorrow' });

    works();
    // The body is part of the cache key, so the new text misses the saved "Demain". The id is
    // already known, so the message isn't held back again.
    const edited = message('2', 'Samedi', { edited_at: '2026-03-01T11:00:00Z' });
    await show(edited, old);
    expect(texts()).toEqual({ 1: 'Salut (en)' });
    await pass(0);
    expect(texts()).toEqual({ 1: 'Salut (en)', 2: 'Samedi (en)' });
    // The backend could first give a text of its own.
    await show({ ...edited, body: 'Lundi' }, old);
    expect(texts()).toEqual({ 1: 'Salut (en)' });
    await pass(0);
    expect(texts()).toEqual({ 1: 'Salut (en)', 2: 'Lundi (en)' });
    await show(edited, old);

    act(() => translateInto(chat(edited, old), 'sw'));
    await pass(0);
    expect(texts()).toEqual({ 1: 'Salut (sw)', 2: 'Samedi (sw)' });

    await show({ ...edited, kind: 'deleted', body: '' }, old);
    expect(texts()).toEqual({ 1: 'Salut (sw)' });
  });

  test('downloading a missing language pack translates all waiting messages', async () => {
    fails('', 'E_NEEDS_DOWNLOAD:fr');
    const { texts, show } = openChat('packless');
    await show(message('2', 'Demain'), message('1', 'Salut'));
    await pass(0);
    expect([texts(), missingPack.get()]).toEqual([{}, 'fr']);
    works();
    // Blocks are lifted before the listeners run. The hook then looks again and can translate both
    // messages.
    await act(() => downloadPack('fr'));
    await pass(0);
    expect(texts()).toEqual({ 1: 'Salut (en)', 2: 'Demain (en)' });
  });
});
