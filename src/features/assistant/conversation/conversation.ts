/** The conversation with the assistant, stored only on this device and separately for each account. */
import { activeUid, onActiveUid, onOtherTabs } from '@/foundation/stores/account';
import { onPrefsRestored, readPref, writePref } from '@/foundation/stores/prefs';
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

const PREF = 'aiChat';
const MOST_KEPT = 60;
const MOST_SENT = 16;

function stored(): AssistantTurn[] {
  try {
    const turns: unknown = JSON.parse(readPref(PREF, '[]'));
    return Array.isArray(turns) ? turns.filter((turn) => typeof turn?.content === 'string') : [];
  } catch {
    return [];
  }
}

/** Compares contents, because turns that were read from storage are other objects. Negative if there is none. */
const findTurn = (turns: readonly AssistantTurn[], wanted: AssistantTurn): number =>
  turns.findIndex(({ at, content }) => at === wanted.at && content === wanted.content);

const opened = (): Conversation => ({ turns: stored(), typed: '', asked: null });

export const conversation = createStore(opened());
const reload = () => conversation.set(opened());
onActiveUid(reload);
onPrefsRestored.add('assistant', reload);
onOtherTabs(PREF, () =>
  conversation.set(({ typed, asked }) => {
    const turns = stored();
    // The other tab may have cleared the conversation, and the answer is then dropped.
    return { turns, typed, asked: asked && findTurn(turns, asked) >= 0 ? asked : null };
  }),
);

const change = (changes: Partial<Conversation>) => conversation.set((old) => ({ ...old, ...changes }));

function save(turns: readonly AssistantTurn[]): void {
  const kept = turns.slice(-MOST_KEPT);
  writePref(PREF, JSON.stringify(kept));
  change({ turns: kept });
}

export const type = (typed: string): void => change({ typed });

export function clear(): void {
  save([]);
  change({ asked: null });
}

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
  }
}
