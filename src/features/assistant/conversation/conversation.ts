/** The conversation with the assistant, stored only on this device and separately for each account. */
import { activeUid, onActiveUid } from '@/foundation/stores/account';
import { createAccountList } from '@/foundation/stores/accountList';
import { onPrefsRestored } from '@/foundation/stores/prefs';
import { createStore } from '@/foundation/stores/store';
import { type AiTurn, answerTurns } from '../ai/service';

export interface AssistantTurn extends AiTurn {
  /** Time of creation in milliseconds. */
  at: number;
}

interface Conversation {
  /** Oldest first. */
  turns: readonly AssistantTurn[];
  /** Draft in the input field. */
  typed: string;
  /** The question that waits for its answer. */
  asked: AssistantTurn | null;
}

const MOST_KEPT = 60;
const MOST_SENT = 16;

const storedTurns = createAccountList(
  'aiChat',
  (turn): turn is AssistantTurn => typeof (turn as AssistantTurn | null)?.content === 'string',
);

/** Compares contents, because turns that were read from storage are other objects. Negative if there is none. */
const findTurn = (turns: readonly AssistantTurn[], wanted: AssistantTurn): number =>
  turns.findIndex(({ at, content }) => at === wanted.at && content === wanted.content);

/** Questions whose requests are running, of any account. */
const running = new Set<AssistantTurn>();

/** The app may have been closed before an answer arrived. The question then returns to the input field. */
function opened(): Conversation {
  const turns = storedTurns.get();
  const last = turns.at(-1);
  if (last?.role !== 'user') return { turns, typed: '', asked: null };
  const asked = [...running].find((question) => findTurn([last], question) === 0);
  return asked ? { turns, typed: '', asked } : { turns: turns.slice(0, -1), typed: last.content, asked: null };
}

export const conversation = createStore(opened());
const change = (changes: Partial<Conversation>) => conversation.set((old) => ({ ...old, ...changes }));

storedTurns.subscribe(() => {
  const turns = storedTurns.get();
  const { asked } = conversation.get();
  // Another browser tab may have cleared the conversation, and the answer is then dropped.
  change({ turns, asked: asked && findTurn(turns, asked) >= 0 ? asked : null });
});
const reopen = () => conversation.set(opened());
onActiveUid(reopen);
onPrefsRestored.add('assistantInput', reopen);

const save = (turns: readonly AssistantTurn[]) => storedTurns.set(turns.slice(-MOST_KEPT));

export const type = (typed: string): void => change({ typed });

export const clear = (): void => save([]);

/**
 * Sends a question unless another one is pending. After a failure the text returns to the input field and the call
 * rejects. The answer is dropped if the conversation was cleared or the account changed in the meantime.
 */
export async function ask(text: string, lang: string): Promise<void> {
  const { turns, typed, asked } = conversation.get();
  const content = text.trim();
  if (!content || asked) return;
  const uid = activeUid();
  const question: AssistantTurn = { role: 'user', content, at: Date.now() };
  save([...turns, question]);
  change({ asked: question, ...(typed === text && { typed: '' }) });

  /** Replaces the question with `made`. Returns false when the question is gone. */
  const replace = (...made: AssistantTurn[]): boolean => {
    const now = conversation.get();
    const place = findTurn(now.turns, question);
    if (activeUid() !== uid || place < 0) return false;
    save([...now.turns.slice(0, place), ...made, ...now.turns.slice(place + 1)]);
    if (now.asked === question) change({ asked: null });
    return true;
  };
  const latest = conversation.get().turns.slice(-MOST_SENT);
  running.add(question);
  try {
    const answer = await answerTurns(
      latest.map(({ role, content }) => ({ role, content })),
      lang,
    );
    replace(question, { role: 'assistant', content: answer || '…', at: Date.now() });
  } catch (error) {
    if (!replace()) return;
    const now = conversation.get();
    if (!now.typed.trim()) change({ typed: text });
    throw error;
  } finally {
    running.delete(question);
  }
}
