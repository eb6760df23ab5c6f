import en from '@/i18n/en';
import { clockOf } from '@/i18n/times';
import { unpaidText } from './outcome';
import { cleanCode, type FinesDraft, finesAreValid, finesOf, firstRoundAt, maxCharge, potOf } from './rules';
import { dueErrorText, dueRange, tontineErrorText, when } from './texts';

const FINES: FinesDraft = { mode: 'fixed', value: '500', grace: '24', absent: '0', late: '0' };

test('the receiver of a round does not pay, and the multiple counts twice', () => {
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
])('fines %j are valid for a contribution of 10,000: %s', (changes, possible) => {
  expect(finesAreValid({ ...FINES, ...changes }, 10_000)).toBe(possible);
});

test('members agree to all that a round can take from them: a receiver with a multiple gets more', () => {
  const share = { hands: 2, mult: 3 };
  expect(dueRange({ amount: 5000, maxMult: 1 }, { hands: 1, mult: 1 }, 'en')).toBe('5,000 FCFA');
  expect(dueRange({ amount: 5000, maxMult: 5 }, share, 'en')).toBe('30,000 FCFA – 150,000 FCFA');
});

test('values typed into fields that are now hidden are not sent', () => {
  expect(finesOf({ ...FINES, mode: 'none', grace: '999' }, 24)).toMatchObject({ fineValue: 0, graceHours: 24 });
});

test('the first round starts at 9 a.m. on the chosen day, even in the next year', () => {
  const now = new Date(2026, 11, 31, 23, 59);
  expect(firstRoundAt('tomorrow', now)).toEqual(new Date(2027, 0, 1, 9));
  expect(firstRoundAt('2w', now)).toEqual(new Date(2027, 0, 14, 9));
  expect(firstRoundAt('1h', now).getTime() - now.getTime()).toBe(3_660_000);
});

test('characters that were copied along with a code are removed', () => {
  expect(cleanCode('ab-12 c', 8)).toBe('AB12C');
  expect(cleanCode('ABCDEFGHJK', 8)).toBe('ABCDEFGH');
});

test('each refusal has its own error text', () => {
  const said = (message: string) => tontineErrorText({ message }, en);
  expect(said('no wallet')).toBe(en.tnErrNoWallet);
  expect(said('full, or not found')).toBe(en.tnErrFull);
  expect(said('too many hands')).toBe(en.tnErrShare);
  expect(said('Too large')).toBe(en.tnErrGeneric);
  expect(tontineErrorText({ message: 'not running', code: 'P0001' }, en)).toBe(en.changedMeanwhile);
  expect(dueErrorText(new Error('in progress'), en)).toBe(en.tnErrSponsor);
  expect(dueErrorText(new Error('due changed'), en)).toBe(en.tnErrDueChanged);
  expect(dueErrorText(new Error('over your limit'), en)).toBe(en.payErrPerLimit);
});

test('a due counts as paid only if money was taken', () => {
  const said = (status: 'held' | 'failed' | 'refunded' | 'collecting') =>
    unpaidText({ id: '', test: false, status }, en);
  expect([said('held'), said('failed'), said('refunded'), said('collecting')]).toEqual([
    undefined,
    en.payFailedText,
    en.payStatusRefunded,
    en.payStillWaiting,
  ]);
});

test('a missing date is empty, an unreadable one is shown as stored, and Chinese has no comma before the time', () => {
  expect([when(null, 'en'), when('', 'en', true)]).toEqual(['', '']);
  expect(when('2026-12-27 soon', 'en')).toBe('2026-12-27');
  expect(when('2026-12-27T08:00:00.123456+00:00', 'en')).toBe('Dec 27, 2026');
  expect(when(new Date(2026, 11, 27, 0, 5), 'en', true)).toBe(`Dec 27, ${clockOf(new Date(2026, 11, 27, 0, 5))}`);
  expect(when(new Date(2026, 11, 27, 0, 5), 'zh', true)).toBe(`12月27日 ${clockOf(new Date(2026, 11, 27, 0, 5))}`);
});
