/** Blocking, reporting, and the account's six-digit PIN. */
import { callProcedure } from '@/foundation/backend/procedure';

export const blockUser = (target: string) => callProcedure('block_user', { target });
export const unblockUser = (target: string) => callProcedure('unblock_user', { target });
export const myBlocked = () => callProcedure<{ id: string; name: string; phone: string | null }[]>('my_blocked');

/** The other person takes messages only from people they know. */
export const isUnknownBlocked = (error: unknown): boolean =>
  String((error as Error | null)?.message).includes('unknown_blocked');

export type ReportCategory = 'spam' | 'scam' | 'harassment' | 'inappropriate' | 'fake' | 'other';

interface NewReport {
  target?: string | null;
  conv?: string | null;
  category: ReportCategory;
  /** Blocks the person as well. */
  block: boolean;
  evidence?: unknown;
}

/** Gives the report's id, which `reportUpdate` takes. */
export const reportCreate = ({ target, conv, category, block, evidence }: NewReport) =>
  callProcedure<string>('report_create', {
    p_target: target ?? null,
    p_conv: conv ?? null,
    p_category: category,
    p_why: '',
    p_block: block,
    p_evidence: evidence ?? null,
  });

export const reportUpdate = (id: string, why: string, paths: string[], evidence?: unknown) =>
  callProcedure('report_update', { p_id: id, p_why: why, p_paths: paths, p_evidence: evidence ?? null });

export const hasPin = () => callProcedure<boolean>('has_pin');

/** Sets a first PIN, changes it, or removes it with null; the last two need the current one. */
export const setPin = (pin: string | null, current?: string) =>
  callProcedure('set_pin', { pin, old_pin: current ?? null });

/** "ok" for the right one, "locked" while no more tries are taken, another word for a wrong one. */
export const checkPin = (pin: string) => callProcedure<string>('check_pin', { pin });
