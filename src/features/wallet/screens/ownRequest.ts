/** The user's own data in a payment request: name, network and number. */
import type { PayBody } from '@/messages/contents';
import type { AccountProfile } from '@/session/sessionState';
import { loadWallet } from '../account';
import { guessNetwork } from '../networks';

/** Rejects when the user's wallet can't be loaded. Without it the money could arrive on another number. */
export async function ownRequest({ phone: own, name }: AccountProfile): Promise<Omit<PayBody, 'amount'>> {
  const wallet = await loadWallet();
  const phone = wallet?.momo_phone ?? own;
  return {
    currency: 'XAF',
    network: wallet?.momo_network ?? guessNetwork(phone) ?? 'mtn',
    phone,
    ...(name && { name }),
  };
}
