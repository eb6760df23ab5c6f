/*
 * Checks that phone numbers and codes keep their order inside right-to-left Arabic sentences, and
 * that texts for sharing carry none of the invisible marks used for this.
 */
import { dictionary as ar } from './pack';

const NUMBER = '+237 6 71 23 45 67';
/**
 * U+2066 opens a left-to-right isolate and U+2069 closes it. Without them the plus sign could move
 * to the other end of the number.
 */
const KEPT = `\u2066${NUMBER}\u2069`;

test.each([
  ['the number to pay', ar.payHowTo('5,000 FCFA', NUMBER, '*126#'), [KEPT, '\u2066*126#\u2069']],
  ['somebody without a name', ar.deleteChatTitle(NUMBER), [KEPT]],
  ['several people who type', ar.typingNamed(`Awa, ${NUMBER}`), ['Awa، ', KEPT]],
])('%s is read in its true order', (_, text, parts) => {
  for (const part of parts) expect(text).toContain(part);
});

test('what leaves the app holds no marks of direction', () => {
  const texts = [
    ar.exportHeader(NUMBER),
    ar.myQrShareText(NUMBER, 'https://ruzuvavi.test/q'),
    ar.inviteShareText('2010', 'https://ruzuvavi.test/g', '123456'),
    ar.payQrShare(NUMBER, 'https://ruzuvavi.test/p'),
  ];
  expect(texts.join()).not.toMatch(/[\u200e\u200f\u2066-\u2069]/);
});
