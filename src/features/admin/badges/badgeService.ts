/** Badges that the team gives by hand, and the rules by which sellers earn or buy one. */
import type { BadgeStatus } from '@/features/people';
import { callProcedure } from '@/foundation/backend/procedure';
import type { IsoTime } from '@/messaging/types';

export type BadgeKind = NonNullable<BadgeStatus['badge']>;

interface Rules {
  enabled: boolean;
  [rule: string]: number | boolean;
}
export interface BadgeRules {
  earned: Rules;
  paid: Rules;
}
export const badgeRulesGet = () => callProcedure<BadgeRules>('admin_badge_rules_get');
/** Rules that are left out stay as they are. */
export const badgeRulesSet = (rules: Record<keyof BadgeRules, Partial<Rules>>) =>
  callProcedure<BadgeRules>('admin_badge_rules_set', { rules });

export interface BadgeCandidateRow {
  user_id: string;
  name: string;
  phone: string;
  badge: BadgeKind | null;
  shop: boolean;
}
export const badgeFind = (q: string) => callProcedure<BadgeCandidateRow[]>('admin_badge_find', { q });

export interface BadgeHolderRow {
  user_id: string;
  name: string;
  phone: string;
  kind: BadgeKind;
  /** "auto" when the seller earned the badge by the rules. */
  source: string;
  granted_at: IsoTime;
  expires_at: IsoTime | null;
}
export const badgeList = () => callProcedure<BadgeHolderRow[]>('admin_badge_list', { p_kind: null, lim: 100 });

/** `p_days` is how long the badge lasts, null for ever. */
export const badgeGrant = (p_user: string, p_kind: BadgeKind, p_days: number | null) =>
  callProcedure('admin_badge_grant', { p_user, p_kind, p_days, p_note: '' });
export const badgeRevoke = (p_user: string) => callProcedure('admin_badge_revoke', { p_user, p_note: '' });
export const badgeEvaluateAll = () => callProcedure<{ granted: number; removed: number }>('admin_badge_evaluate_all');
