import en from '@/i18n/en';
import { clockOf } from '@/i18n/times';
import { unpaidText } from './outcome';
import { codeTyped, type FinesDraft, finesAreValid, finesOf, firstRoundAt, maxCharge, potOf } from './rules';
import { dueErrorText, tontineErrorText, when } from './texts';

const FINES: FinesDraft = { mode: 'fixed', value: '500', grace: '24', absent: '0', late: '0' };

test('the figures of a round count the multiple twice and leave the receiver out', () => {
  expect([potOf(10_000, 12), potOf(1000, 1), potOf(1000, 0)]).toEqual([110_000, 0, 0]);
  expect([maxCharge(20_000, 2, 4), maxCharge(162_500, 1, 2)]).toEqual([640_000, 650_000]);
});

test.each<[Partial<FinesDraft>, boolean]>([
  [{}, true],
  [{ value: '10000' }, true],
  [{ value: '10001' }, false],
  [{ value: '', late: '' }, true],
  [{ mode: 'percent', value: '0' }, false],
  [{ mode: 'percent', value: '50' }, true],
  [{ mode: 'percent', value: '51' }, false],
  [{ grace: '169' }, false],
  [{ mode: 'none', value: '99999', grace: '169' }, true],
  [{ absent: '100001' }, false],
])('fines %j of a contribution of 10,000 are possible: %s', (changes, possible) => {
  expect(finesAreValid({ ...FINES, ...changes }, 10_000)).toBe(possible);
});

test('fields that nobody can see send nothing of what was typed there', () => {
  expect(finesOf({ ...FINES, mode: 'none', grace: '999' }, 24)).toMatchObject({ fineValue: 0, graceHours: 24 });
});

test('the first round is at nine in the morning of the day, also over the end of a year', () => {
  const now = new Date(2026, 11, 31, 23, 59);
  expect(firstRoundAt('tomorrow', now)).toEqual(new Date(2027, 0, 1, 9));
  expect(firstRoundAt('2w', now)).toEqual(new Date(2027, 0, 14, 9));
  expect(firstRoundAt('1h', now).getTime() - now.getTime()).toBe(3_660_000);
});

test('a code is cleaned of whatever was copied with it', () => {
  expect(codeTyped('ab-12 c', 8)).toBe('AB12C');
  expect(codeTyped('ABCDEFGHJK', 8)).toBe('ABCDEFGH');
});

test('a refusal is said in the words for it', () => {
  const said = (message: string) => tontineErrorText({ message }, en);
  expect(said('no wallet')).toBe(en.tnErrNoWallet);
  expect(said('full, or not found')).toBe(en.tnErrFull);
  expect(said('too many hands')).toBe(en.tnErrShare);
  expect(said('Too large')).toBe(en.tnErrGeneric);
  expect(dueErrorText(new Error('in progress'), en)).toBe(en.tnErrSponsor);
  expect(dueErrorText(new Error('over your limit'), en)).toBe(en.payErrPerLimit);
});

test('thanks are given only for money that was taken', () => {
  const said = (status: 'held' | 'failed' | 'refunded' | 'collecting') =>
    unpaidText({ id: '', test: false, status }, en);
  expect([said('held'), said('failed'), said('refunded'), said('collecting')]).toEqual([
    undefined,
    en.payFailedText,
    en.payStatusRefunded,
    en.payStillWaiting,
  ]);
});

test('a date without a value is empty, and one that cannot be read stays as it is', () => {
  expect([when(null, 'en'), when('', 'en', true)]).toEqual(['', '']);
  expect(when('2026-12-27 soon', 'en')).toBe('2026-12-27');
  expect(when('2026-12-27T08:00:00.123456+00:00', 'en')).toBe('Dec 27, 2026');
  expect(when(new Date(2026, 11, 27, 0, 5), 'en', true)).toBe(`Dec 27, ${clockOf(new Date(2026, 11, 27, 0, 5))}`);
});
