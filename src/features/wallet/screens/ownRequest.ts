/** What a request for money says of the user, who gets it. */
import type { PayBody } from '@/messages/contents';
import type { AccountProfile } from '@/session/sessionState';
import { loadWallet } from '../account';
import { guessNetwork } from '../networks';

/** Rejects when the user's own mobile money can't be read: the money would arrive on another number. */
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
