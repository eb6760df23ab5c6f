/** Rewards for inviting others. The backend counts, and the team pays. */
import { callProcedure } from '@/foundation/backend/procedure';

/** Amounts in FCFA. */
export interface ReferralInfo {
  /** The user's own. */
  code: string;
  /** Value of delivered orders for which there is one reward, and how much of it is reached. */
  threshold: number;
  counted: number;
  reward: number;
  /** People who used the code. */
  invited: number;
  pending: number;
  paid: number;
  /** The most that a month can bring. */
  cap: number;
  test: boolean;
  /** The user has entered somebody's code. */
  referred: boolean;
  /** Their name; may be empty. */
  referred_by: string;
  can_enter: boolean;
}

/** Null when the backend has nothing to tell. */
export const referralInfo = () => callProcedure<ReferralInfo | null>('referral_my');

const RESULTS = ['ok', 'bad', 'self', 'already', 'late', 'locked'] as const;
export type ReferralResult = (typeof RESULTS)[number];

export async function applyReferralCode(code: string): Promise<ReferralResult> {
  const answer = await callProcedure<string>('referral_use', { p_code: code });
  return RESULTS.find((result) => result === answer) ?? 'bad';
}

/** From 0 to 1. */
export const progressOf = ({ counted, threshold }: Pick<ReferralInfo, 'counted' | 'threshold'>): number =>
  threshold > 0 ? Math.min(1, counted / threshold) : 0;
