/** The only way to the AI, which answers through the backend. Every failure is an error with an `AiProblem` as its message. */
import { supabase } from '@/foundation/backend/backend';
import { cutText } from '@/foundation/text/cutText';
import type { Dictionary } from '@/i18n/en';
import type { ReplyLine } from './chatWords';

/** It is not set up; the person has used up the day's allowance; anything else. */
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

/** May be empty. */
export const answerTurns = async (messages: readonly AiTurn[], lang: string): Promise<string> =>
  wordsOf((await ask({ lang, messages }, ANSWER_MS)).text);

/** `tasksTitle` stands over what somebody still has to do. */
export async function summarize(transcript: string, lang: string, group: boolean, tasksTitle: string): Promise<string> {
  const summary = wordsOf((await ask({ action: 'summarize', transcript, lang, group, tasksTitle })).text);
  if (!summary) throw new Error('failed');
  return summary;
}

/** At least one draft. */
export async function suggestReplies(lines: readonly ReplyLine[], lang: string, group: boolean): Promise<string[]> {
  const { replies } = await ask({ action: 'reply', lines, lang, group }).catch((error: Error) => {
    if (error.message === 'off') configured = false;
    throw error;
  });
  const drafts = (Array.isArray(replies) ? replies : []).map(wordsOf).filter(Boolean);
  if (!drafts.length) throw new Error('failed');
  return drafts.slice(0, MOST_DRAFTS).map((draft) => cutText(draft, LONGEST_DRAFT));
}

// Whether the AI is set up at all ------------------------------------------------------------------------------------

/** Null until the backend has told. */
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

/** Null when that can't be told now. */
export async function aiConfigured(): Promise<boolean | null> {
  if (configured !== null) return configured;
  if (!probing && Date.now() - failedAt < PROBE_AGAIN_MS) return null;
  probing ??= probe();
  return probing;
}

export const aiConfiguredNow = (): boolean | null => configured;
