/** What makes a new tontine, or a change of its fines, possible. The backend holds to the same. */
import type { Fines } from './tontines';

/** The most that one member may have to pay in one round. */
export const MAX_CHARGE = 650_000;

/** What a round pays out when everybody takes one share: its receiver does not pay. */
export const potOf = (amount: number, members: number): number => amount * Math.max(0, members - 1);

/** The multiple counts twice: the payer's own, and that of the receiver. */
export const maxCharge = (amount: number, hands: number, mult: number): number => amount * hands * mult * mult;

export type Range = readonly [least: number, most: number];
export const AMOUNT: Range = [500, 500_000];
export const MEMBERS: Range = [3, 30];
export const GRACE_HOURS: Range = [0, 168];
export const MEETING_FINE: Range = [0, 100_000];

/** Whether a typed number lies in the range. An empty field counts as 0. */
export const isWithin = (value: string | number, [least, most]: Range): boolean =>
  Number(value) >= least && Number(value) <= most;

/** As it is typed: digits, and nothing for 0. */
export interface FinesDraft {
  mode: Fines['fineMode'];
  value: string;
  grace: string;
  absent: string;
  late: string;
}

export const draftOf = (fines: Fines): FinesDraft => ({
  mode: fines.fineMode,
  value: String(fines.fineValue),
  grace: String(fines.graceHours),
  absent: String(fines.fineAbsent),
  late: String(fines.fineLate),
});

/** A fine is not larger than the contribution, as soon as that is known. */
export const fineRange = (mode: Fines['fineMode'], amount: number): Range =>
  mode === 'percent' ? [1, 50] : [0, isWithin(amount, AMOUNT) ? amount : AMOUNT[1]];

export const finesAreValid = ({ mode, value, grace, absent, late }: FinesDraft, amount: number): boolean =>
  // The fields for amount and grace period are hidden without a fine, so they aren't checked.
  (mode === 'none' || (isWithin(value, fineRange(mode, amount)) && isWithin(grace, GRACE_HOURS))) &&
  isWithin(absent, MEETING_FINE) &&
  isWithin(late, MEETING_FINE);

/** `grace` stands in for what can't be seen. */
export const finesOf = ({ mode, value, grace, absent, late }: FinesDraft, hiddenGrace: number): Fines => ({
  fineMode: mode,
  fineValue: mode === 'none' ? 0 : Number(value),
  graceHours: mode === 'none' ? hiddenGrace : Number(grace),
  fineAbsent: Number(absent),
  fineLate: Number(late),
});

export type FirstRound = '1h' | 'tomorrow' | '3d' | '1w' | '2w';
const DAYS = { tomorrow: 1, '3d': 3, '1w': 7, '2w': 14 } as const;

/** Nine in the morning, but for the next hour: a minute more, so that it is still an hour when it was sent. */
export function firstRoundAt(choice: FirstRound, now: Date): Date {
  if (choice === '1h') return new Date(now.getTime() + 61 * 60_000);
  return new Date(now.getFullYear(), now.getMonth(), now.getDate() + DAYS[choice], 9);
}

/** What is typed for a code, in the signs that codes are made of. */
export const codeTyped = (text: string, most: number): string =>
  text
    .toUpperCase()
    .replace(/[^A-Z0-9]/g, '')
    .slice(0, most);
