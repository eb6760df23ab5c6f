/** Rules for new tontines and their fines. The backend enforces the same ones. */
import { latinDigits } from '@/foundation/text/digits';
import type { Fines } from './tontines';

/** The most that one member may have to pay in one round, in FCFA. */
export const MAX_CHARGE = 650_000;

/** Payout of a round in which every member has one share. The receiver does not pay. */
export const potOf = (amount: number, members: number): number => amount * Math.max(0, members - 1);

/** The most that a member can owe in one round. `mult` counts twice: the payer's multiple and the receiver's. */
export const maxCharge = (amount: number, hands: number, mult: number): number => amount * hands * mult * mult;

export type Range = readonly [least: number, most: number];
export const AMOUNT: Range = [500, 500_000];
export const MEMBERS: Range = [3, 30];
export const GRACE_HOURS: Range = [0, 168];
export const MEETING_FINE: Range = [0, 100_000];

/** Whether a typed number lies in the range. An empty field counts as 0. */
export const isWithin = (value: string | number, [least, most]: Range): boolean =>
  Number(value) >= least && Number(value) <= most;

/** The fines as typed in the form. An empty text means 0. */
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

/** A fixed fine can't exceed the contribution, once that is known. */
export const fineRange = (mode: Fines['fineMode'], amount: number): Range =>
  mode === 'percent' ? [1, 50] : [0, isWithin(amount, AMOUNT) ? amount : AMOUNT[1]];

export const finesAreValid = ({ mode, value, grace, absent, late }: FinesDraft, amount: number): boolean =>
  // The fields for amount and grace period are hidden without a fine, so they aren't checked.
  (mode === 'none' || (isWithin(value, fineRange(mode, amount)) && isWithin(grace, GRACE_HOURS))) &&
  isWithin(absent, MEETING_FINE) &&
  isWithin(late, MEETING_FINE);

/** `hiddenGrace` replaces the typed grace period while its field is hidden. */
export const finesOf = ({ mode, value, grace, absent, late }: FinesDraft, hiddenGrace: number): Fines => ({
  fineMode: mode,
  fineValue: mode === 'none' ? 0 : Number(value),
  graceHours: mode === 'none' ? hiddenGrace : Number(grace),
  fineAbsent: Number(absent),
  fineLate: Number(late),
});

export type FirstRound = '1h' | 'tomorrow' | '3d' | '1w' | '2w';
const DAYS = { tomorrow: 1, '3d': 3, '1w': 7, '2w': 14 } as const;

/**
 * The first round starts at 9 a.m. on the chosen day. "1h" has a spare
 * minute, so that an hour remains when the request arrives.
 */
export function firstRoundAt(choice: FirstRound, now: Date): Date {
  if (choice === '1h') return new Date(now.getTime() + 61 * 60_000);
  return new Date(now.getFullYear(), now.getMonth(), now.getDate() + DAYS[choice], 9);
}

/** Converts to upper case and removes all characters that codes don't contain. */
export const cleanCode = (text: string, most: number): string =>
  latinDigits(text)
    .toUpperCase()
    .replace(/[^A-Z0-9]/g, '')
    .slice(0, most);
