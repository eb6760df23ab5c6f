/** What makes a new tontine, or a change of its fines, possible. The backend holds to the same. */
import type { Fines } from './tontines';

/** The most that one member may have to pay in one round. */
export const MAX_CHARGE = 650_000;

/** What a round pays out when everybody takes one share: its receiver does not pay. */
export const potOf = (amount: number, members: number): number => amount * Math.max(0, members - 1);

/** The multiple counts twice: the payer's own, and that of the receiver. */
export const maxCharge = (amount: number, hands: number, mult: number): number => amount * hands * mult * mult;

export const amountIsValid = (amount: number): boolean => amount >= 500 && amount <= 500_000;
export const sizeIsValid = (members: number): boolean => members >= 3 && members <= 30;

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

export function fineIsValid({ mode, value }: FinesDraft, amount: number): boolean {
  const fine = Number(value);
  if (mode === 'percent') return fine >= 1 && fine <= 50;
  return mode === 'none' || fine <= amount;
}

export const finesAreValid = (draft: FinesDraft, amount: number): boolean =>
  fineIsValid(draft, amount) &&
  // Nobody sees the grace time while there is no fine.
  (draft.mode === 'none' || Number(draft.grace) <= 168) &&
  Math.max(Number(draft.absent), Number(draft.late)) <= 100_000;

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
