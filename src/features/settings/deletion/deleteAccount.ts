/** Has the backend delete the account of whoever asks. */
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

/** An earlier request may have done it, and only its answer was lost. An ended sign-in looks the same to the function. */
async function isGone(): Promise<boolean> {
  const { error } = await supabase.auth.getUser();
  return error?.code === 'user_not_found';
}

/** `pin`: the two-step PIN, for an account that has one. */
export async function deleteAccount(phone: string, pin?: string): Promise<DeletionOutcome> {
  const body = { phone, ...(pin && { pin }) };
  const { error } = await supabase.functions.invoke('ruzu-delete-account', { body, timeout: LIMIT_MS });
  if (!error) return 'deleted';
  const answer = (error as { context?: Partial<Response> }).context;
  if (answer?.status === 401) return (await isGone()) ? 'deleted' : 'failed';
  const said = await answer?.json?.().catch(() => null);
  return REFUSALS.find((refusal) => refusal === said?.error) ?? 'failed';
}
