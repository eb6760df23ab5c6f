/** Reply drafts by the message they answer. They stay in memory until the account changes or the app closes. */
import type { OpenChat } from '@/features/chat';
import { showAlert } from '@/foundation/alerts';
import { activeUid, onActiveUid } from '@/foundation/stores/account';
import { createStore } from '@/foundation/stores/store';
import { canSuggestReply, replyLines } from '../ai/chatWords';
import { aiProblemText, suggestReplies } from '../ai/service';

interface Suggestions {
  /** Null while loading, undefined before the first request. */
  drafts?: readonly string[] | null;
  isDismissed?: true;
}

const MOST_KEPT = 100;
const NONE: Suggestions = {};

const kept = createStore<ReadonlyMap<string, Suggestions>>(new Map());
// Drafts quote one account's chats, so the next account on this phone must not see them.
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

/** Identifies the message to reply to. Null when no reply is due or the chat's privacy settings forbid using the AI. */
export function suggestionKey({ conv, messages, myId, room, t }: OpenChat): string | null {
  // While the user reads old messages, the newest ones are not loaded.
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
    // When the server has no AI key, the suggestions bar disappears and needs no alert.
    if ((error as Error).message !== 'off') showAlert('', aiProblemText(error, t));
  }
}
