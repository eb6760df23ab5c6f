/** The account's log of sign-ins, in which its owner can spot unknown devices. */
import { supabase } from '@/foundation/backend/backend';
import { appLanguage } from '@/i18n/engine';
import { device } from '@/platform/device';
import { keyValue } from '@/platform/keyValue';

export interface SignInRecord {
  id: string | number;
  device: string;
  /** `sign_in`: by code or passkey. `transfer`: by moving to a new phone. `computer`: on a linked computer. */
  how: 'sign_in' | 'transfer' | 'computer';
  created_at: string;
}

export const deviceText = () => [device.maker, device.model].filter(Boolean).join(' ').trim().slice(0, 80) || 'android';

/** Records a sign-in in the background. A failure never affects the sign-in itself. */
export async function noteSignIn(how: SignInRecord['how']): Promise<void> {
  try {
    const [token, lang] = await Promise.all([keyValue.getItem('ruzuvavi.pushToken').catch(() => null), appLanguage()]);
    await supabase.rpc('note_sign_in', { device: deviceText(), how, my_token: token ?? '', lang });
  } catch {}
}

export async function recentSignIns(): Promise<SignInRecord[]> {
  const columns = 'id, device, how, created_at';
  const { data, error } = await supabase
    .from('sign_ins')
    .select(columns)
    .order('created_at', { ascending: false })
    .limit(20);
  if (error) throw error;
  return data as SignInRecord[];
}
