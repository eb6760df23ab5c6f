import { showAlert } from '@/foundation/alerts';
import type { Dictionary } from '@/i18n/en';
import type { BubbleProps } from '@/messages/slots';
import { queueVote } from '@/messaging/actionQueue';

type Voting = Pick<BubbleProps, 'message' | 'onVoted'>;

/** Shows the vote at once. Without a network it is sent later. If the backend refuses it, the vote is reverted. */
export async function sendVote(
  { message, onVoted }: Voting,
  choice: number[],
  before: readonly number[],
  t: Dictionary,
): Promise<void> {
  onVoted?.(message, choice);
  try {
    await queueVote(message.id, choice);
  } catch {
    onVoted?.(message, [...before]);
    showAlert('', t.actionFailed);
  }
}
