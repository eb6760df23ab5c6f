import { utf8 } from '@/foundation/text/bytes';
import { captionLock } from './captionFrames';
import { type CaptionEntry, stillShown, withCaption } from './captionList';
import { createTranscript } from './interpreter';
import { interpreterLang, interpreterTargets } from './languages';

const KEY = 'q83vASNFZ4mrze8BI0VniavN7wEjRWeJq83vASNFZ4k=';

test('captions can only be decrypted with the key of the call', async () => {
  const frame = { t: 'cap', text: 'Bonjour', lang: 'fr', n: 1 } as const;
  const locked = await captionLock(KEY).lock(frame);
  expect([locked[0], locked.length]).toEqual([1, 1 + 12 + JSON.stringify(frame).length + 16]);
  expect(await captionLock(KEY).open(locked)).toEqual(frame);
  expect(await captionLock('another').open(locked)).toBeNull();
  expect(await captionLock(null).open(locked)).toBeNull();
  expect(await captionLock(KEY).open(Uint8Array.of(2, ...locked.slice(1)))).toBeNull();

  const plain = await captionLock(null).lock(frame);
  expect(await captionLock(null).open(plain)).toEqual(frame);
  expect(await captionLock(KEY).open(plain)).toBeNull();
  expect(await captionLock(null).open(utf8('"text"'))).toBeNull();
});

test('the interpreter translates into three languages at most', () => {
  expect(interpreterTargets(['fr', 'sw', 'de', 'ja', 'en', ''], 'en')).toEqual(['de', 'en', 'fr']);
  expect(interpreterTargets(['en', 'en'], 'en')).toEqual([]);
  expect(['sw', 'fr'].map(interpreterLang)).toEqual(['en', 'fr']);
});

test('a longer caption replaces its first version; six are kept at most, for nine seconds', () => {
  const caption = (id: string, at: number): CaptionEntry => ({
    id,
    at,
    who: 'a',
    name: 'A',
    original: id,
    text: id,
    same: false,
  });
  let list: readonly CaptionEntry[] = [];
  for (let n = 1; n <= 7; n++) list = withCaption(list, caption(`${n}`, 1000 * n));
  list = withCaption(list, caption('3', 8000));
  expect(list.map(({ id }) => id)).toEqual(['2', '4', '5', '6', '7', '3']);
  expect(stillShown(list, 11_000)).toBe(list);
  expect(stillShown(list, 14_500).map(({ id }) => id)).toEqual(['6', '7', '3']);
});

test('the fragments of a sentence are joined until the speaker pauses', () => {
  jest.useFakeTimers();
  const heard: [string, boolean][] = [];
  const transcript = createTranscript((text, isFinal) => heard.push([text, isFinal]));
  const piece = (delta: string) => JSON.stringify({ type: 'session.output_transcript.delta', delta });
  transcript.receive(piece(' Good'));
  transcript.receive('no JSON');
  transcript.receive(piece(' morning '));
  jest.advanceTimersByTime(900);
  transcript.receive('{"type":"session.output_transcript.done"}');
  transcript.receive(piece('Yes'));
  transcript.receive('{"type":"session.output_transcript.segment.done"}');
  expect(heard).toEqual([
    ['Good', false],
    ['Good morning', false],
    ['Good morning', true],
    ['Yes', false],
    ['Yes', true],
  ]);
  jest.useRealTimers();
});
