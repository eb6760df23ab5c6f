/** The user's own wallet: the mobile-money number that receives, the limits and the freeze. */
import { supabase } from '@/foundation/backend/backend';
import { callProcedure } from '@/foundation/backend/procedure';
import type { IsoTime } from '@/messaging/types';
import type { Network } from './networks';

export interface Wallet {
  momo_phone: string;
  momo_network: Network;
}

/** Null: none was set up yet. Rejects without an answer, so that no other number is taken for it. */
export async function loadWallet(): Promise<Wallet | null> {
  const { data } = await supabase
    .from('wallet_profiles')
    .select('momo_phone, momo_network')
    .maybeSingle<Wallet>()
    .throwOnError();
  return data;
}

/** The same where it only helps: without an answer there is none. */
export const myWallet = (): Promise<Wallet | null> => loadWallet().catch(() => null);

export async function saveWallet(uid: string, wallet: Wallet): Promise<void> {
  await supabase
    .from('wallet_profiles')
    .upsert({ user_id: uid, ...wallet, updated_at: new Date().toISOString() }, { onConflict: 'user_id' })
    .throwOnError();
}

export interface WalletSecurity {
  /** The most for one payment and for one day, in FCFA. */
  perLimit: number;
  dailyLimit: number;
  hasPin: boolean;
  frozen: boolean;
  /** Higher limits, and when they begin. */
  pending: { per: number; daily: number; at: IsoTime } | null;
  /** This phone is new on the account and may pay only so much in all. */
  newDevice: boolean;
  newDeviceCap: number;
}

export const walletSecurity = () => callProcedure<WalletSecurity>('wallet_security_get');

/** "pending": higher limits begin later. "wrong" and "locked" are about the PIN; all else means saved. */
export const setWalletLimits = (per: number, daily: number, pin?: string): Promise<string> =>
  callProcedure('wallet_set_limits', { p_per: Math.round(per), p_daily: Math.round(daily), p_pin: pin });

export const freezeWallet = () => callProcedure('wallet_freeze');
/** "wait": without a PIN it takes an hour. */
export const unfreezeWallet = (pin?: string): Promise<'ok' | 'wait' | 'wrong' | 'locked'> =>
  callProcedure('wallet_unfreeze', { p_pin: pin });
