/** Rewards for inviting others. The backend counts them, and the team pays them. */
import { callProcedure } from '@/foundation/backend/procedure';

/** All amounts are in FCFA. */
export interface ReferralInfo {
  /** The user's own invite code. */
  code: string;
  /** The value of delivered orders that earns one reward, and how much of it has been reached. */
  threshold: number;
  counted: number;
  reward: number;
  /** The number of people who used the code. */
  invited: number;
  pending: number;
  paid: number;
  /** The maximum reward per month. */
  cap: number;
  test: boolean;
  /** The user has entered someone's code. */
  referred: boolean;
  /** The name of the inviter; may be empty. */
  referred_by: string;
  can_enter: boolean;
}

/** Null when the backend has no data. */
export const referralInfo = () => callProcedure<ReferralInfo | null>('referral_my');

const RESULTS = ['ok', 'bad', 'self', 'already', 'late', 'locked'] as const;
export type ReferralResult = (typeof RESULTS)[number];

export async function applyReferralCode(code: string): Promise<ReferralResult> {
  const answer = await callProcedure('referral_use', { p_code: code });
  return RESULTS.find((result) => result === answer) ?? 'bad';
}

/** The progress towards the next reward, from 0 to 1. */
export const progressOf = ({ counted, threshold }: Pick<ReferralInfo, 'counted' | 'threshold'>): number =>
  threshold > 0 ? Math.min(1, counted / threshold) : 0;
