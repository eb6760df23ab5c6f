/** Client of the AI service on the backend. Every failure rejects with an `AiProblem` as the error's message. */
import { supabase } from '@/foundation/backend/backend';
import { cutText } from '@/foundation/text/cutText';
import type { Dictionary } from '@/i18n/en';
import type { ReplyLine } from './chatWords';

/** "off": the server has no AI key. "limit": the user's daily allowance is used up. "failed": anything else. */
type AiProblem = 'off' | 'limit' | 'failed';

export interface AiTurn {
  role: 'user' | 'assistant';
  content: string;
}

const ANSWER_MS = 60_000;
const PROBE_AGAIN_MS = 300_000;
const MOST_DRAFTS = 3;
const LONGEST_DRAFT = 300;

async function whyRefused({ context }: { context?: unknown }): Promise<AiProblem> {
  try {
    const answer = (await (context as Response).json()) as { error?: unknown; code?: unknown };
    if (answer.error === 'not_configured') return 'off';
    return answer.error === 'limit' || answer.code === 'ai_limit' ? 'limit' : 'failed';
  } catch {
    return 'failed';
  }
}

async function ask(body: object, timeout?: number): Promise<Record<string, unknown>> {
  const { data, error } = await supabase.functions.invoke('ruzu-ai', { body: { ...body }, timeout });
  if (error) throw new Error(await whyRefused(error));
  return { ...data };
}

const wordsOf = (value: unknown): string => (typeof value === 'string' ? value.trim() : '');

export const aiProblemText = (error: unknown, t: Dictionary): string => {
  const { message } = error as Error;
  if (message === 'off') return t.aiOff;
  return message === 'limit' ? t.aiDailyUsed : t.aiFailed;
};

/** The answer may be empty. */
export const answerTurns = async (messages: readonly AiTurn[], lang: string): Promise<string> =>
  wordsOf((await ask({ lang, messages }, ANSWER_MS)).text);

/** `tasksTitle` is the heading for the list of open tasks in the summary. */
export async function summarize(transcript: string, lang: string, group: boolean, tasksTitle: string): Promise<string> {
  const summary = wordsOf((await ask({ action: 'summarize', transcript, lang, group, tasksTitle })).text);
  if (!summary) throw new Error('failed');
  return summary;
}

/** Resolves to at least one draft, or rejects. */
export async function suggestReplies(lines: readonly ReplyLine[], lang: string, group: boolean): Promise<string[]> {
  const { replies } = await ask({ action: 'reply', lines, lang, group }).catch((error: Error) => {
    if (error.message === 'off') configured = false;
    throw error;
  });
  const drafts = (Array.isArray(replies) ? replies : []).map(wordsOf).filter(Boolean);
  if (!drafts.length) throw new Error('failed');
  return drafts.slice(0, MOST_DRAFTS).map((draft) => cutText(draft, LONGEST_DRAFT));
}

// Whether the server has an AI key -----------------------------------------------------------------------------------

/** Null until the backend has answered. */
let configured: boolean | null = null;
let failedAt = Number.NEGATIVE_INFINITY;
let probing: Promise<boolean | null> | undefined;

async function probe(): Promise<boolean | null> {
  try {
    configured = !!(await ask({ action: 'ping' })).configured;
  } catch {
    failedAt = Date.now();
  }
  probing = undefined;
  return configured;
}

/** Null when the backend can't be reached. */
export async function aiConfigured(): Promise<boolean | null> {
  if (configured !== null) return configured;
  if (!probing && Date.now() - failedAt < PROBE_AGAIN_MS) return null;
  probing ??= probe();
  return probing;
}

export const aiConfiguredNow = (): boolean | null => configured;
