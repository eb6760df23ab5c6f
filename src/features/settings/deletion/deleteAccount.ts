/** Asks the backend to delete the caller's account. */
import { supabase } from '@/foundation/backend/backend';

const LIMIT_MS = 60_000;

const REFUSALS = [
  'phone_mismatch',
  'pin_required',
  'pin_wrong',
  'pin_locked',
  'super_admin_transfer_first',
  'money_in_flight',
] as const;
export type DeletionOutcome = 'deleted' | 'failed' | (typeof REFUSALS)[number];

/**
 * After a 401: whether an earlier request deleted the account and only its response was lost. An expired session also
 * gives 401.
 */
async function isGone(): Promise<boolean> {
  const { error } = await supabase.auth.getUser();
  return error?.code === 'user_not_found';
}

/** `pin`: the two-step PIN, if the account has one. */
export async function deleteAccount(phone: string, pin?: string): Promise<DeletionOutcome> {
  const body = { phone, ...(pin && { pin }) };
  const { data, error } = await supabase.functions.invoke('ruzu-delete-account', { body, timeout: LIMIT_MS });
  // A captive portal may answer anything. The device then deletes its keys, so only the service's own word counts.
  if (!error) return data?.deleted === true ? 'deleted' : 'failed';
  const answer = (error as { context?: Partial<Response> }).context;
  if (answer?.status === 401) return (await isGone()) ? 'deleted' : 'failed';
  const said = await answer?.json?.().catch(() => null);
  return REFUSALS.find((refusal) => refusal === said?.error) ?? 'failed';
}
