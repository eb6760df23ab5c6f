/** The user's own data in a payment request: name, network and number. */
import { router } from 'expo-router';
import type { PayBody } from '@/bubbles/contents';
import type { AccountProfile } from '@/session/sessionState';
import { loadWallet } from '../account';

/**
 * Null when the user has not set a number yet, which opens the screen for it: nobody could pay the request in the app.
 * Rejects when the wallet can't be loaded.
 */
export async function ownRequest({ name }: AccountProfile): Promise<Omit<PayBody, 'amount'> | null> {
  const wallet = await loadWallet();
  if (!wallet) {
    router.push('/wallet/setup');
    return null;
  }
  return { currency: 'XAF', network: wallet.momo_network, phone: wallet.momo_phone, ...(name && { name }) };
}
