/** Drafts of replies by the message that they answer, for as long as the app runs and the account stays. */
import type { OpenChat } from '@/features/chat';
import { showAlert } from '@/foundation/alerts';
import { activeUid, onActiveUid } from '@/foundation/stores/account';
import { createStore } from '@/foundation/stores/store';
import { canSuggestReply, replyLines } from '../ai/chatWords';
import { aiProblemText, suggestReplies } from '../ai/service';

interface Suggestions {
  /** Null while they are being written; missing when nobody has asked. */
  drafts?: readonly string[] | null;
  isDismissed?: true;
}

const MOST_KEPT = 100;
const NONE: Suggestions = {};

const kept = createStore<ReadonlyMap<string, Suggestions>>(new Map());
// The next person on this phone sees nothing of them.
onActiveUid(() => kept.set(new Map()));

export const useSuggestions = (key: string | null): Suggestions =>
  kept.use((all) => (key !== null && all.get(key)) || NONE);

function change(key: string, next: (old: Suggestions) => Suggestions): void {
  kept.set((old) => {
    const all = new Map(old);
    all.delete(key);
    all.set(key, next(old.get(key) ?? NONE));
    return new Map([...all].slice(-MOST_KEPT));
  });
}

export const dismiss = (key: string): void => change(key, (old) => ({ ...old, isDismissed: true }));

/** What a suggestion would answer; null when there is nothing to answer, or the chat must not leave the phone. */
export function suggestionKey({ conv, messages, myId, room, t }: OpenChat): string | null {
  // Somebody who looks at old messages does not see the newest ones.
  if (!messages || !room.details || room.details.advPrivacy || room.isPast) return null;
  const id = canSuggestReply(messages, myId, t);
  return id && `${conv}:${id}`;
}

export async function requestSuggestions(chat: OpenChat): Promise<void> {
  const key = suggestionKey(chat);
  const { messages, myId, nameOf, room, t, lang } = chat;
  const inGroup = !!room.details?.isGroup;
  const lines = replyLines(messages ?? [], myId, nameOf, t, inGroup);
  if (!key || !lines.length || lines.at(-1)!.me) return;
  const uid = activeUid();
  change(key, (old) => ({ ...old, drafts: null }));
  try {
    const drafts = await suggestReplies(lines, lang, inGroup);
    if (activeUid() === uid) change(key, (old) => ({ ...old, drafts }));
  } catch (error) {
    if (activeUid() !== uid) return;
    change(key, ({ isDismissed }) => (isDismissed ? { isDismissed } : NONE));
    // Without the service the offer goes, which says it all.
    if ((error as Error).message !== 'off') showAlert('', aiProblemText(error, t));
  }
}
