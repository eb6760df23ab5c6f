import type { BubbleProps } from '@/bubbles/slots';
import { attempt } from '@/foundation/alerts';
import type { Dictionary } from '@/i18n/en';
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
  if (await attempt(t, () => queueVote(message.id, choice))) votes.accepted = choice;
  // While a newer vote is on its way, its answer decides.
  else if (votes.count === 1) onVoted?.(message, [...votes.accepted]);
  if (!--votes.count) unanswered.delete(message.id);
}
