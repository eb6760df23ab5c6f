import { showAlert } from '@/foundation/alerts';
import type { Dictionary } from '@/i18n/en';
import type { BubbleProps } from '@/messages/slots';
import { queueVote } from '@/messaging/actionQueue';

type Voting = Pick<BubbleProps, 'message' | 'onVoted'>;

/**
 * Votes that the backend hasn't answered yet, by message. `accepted` is the choice to return to if it refuses the last
 * one.
 */
const unanswered = new Map<string, { count: number; accepted: readonly number[] }>();

/** Shows the vote at once. Without a network it is sent later. If the backend refuses it, the vote is reverted. */
export async function sendVote(
  { message, onVoted }: Voting,
  choice: number[],
  before: readonly number[],
  t: Dictionary,
): Promise<void> {
  const votes = unanswered.get(message.id) ?? { count: 0, accepted: before };
  unanswered.set(message.id, votes);
  votes.count++;
  onVoted?.(message, choice);
  try {
    await queueVote(message.id, choice);
    votes.accepted = choice;
  } catch {
    // A newer vote is on its way, and its answer decides.
    if (votes.count === 1) onVoted?.(message, [...votes.accepted]);
    showAlert('', t.actionFailed);
  }
  if (!--votes.count) unanswered.delete(message.id);
}
