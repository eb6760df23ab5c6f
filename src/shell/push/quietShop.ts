import { readBusiness } from '@/features/shop';
import { chatDetails } from '@/messaging/chatService';
import type { ChatListRow } from '@/messaging/types';

/**
 * Whether a customer wrote to the user's own shop while its notifications are off. The backend applies the same rule to
 * pushes. False when a request fails, because a needless notification is better than a missed one.
 */
export async function isFromQuietShop(
  { kind, conversation_id }: Pick<ChatListRow, 'kind' | 'conversation_id'>,
  uid: string,
): Promise<boolean> {
  if (kind !== 'business') return false;
  try {
    return !!(await readBusiness(uid)).quiet && (await chatDetails(conversation_id))?.shop === uid;
  } catch {
    return false;
  }
}
