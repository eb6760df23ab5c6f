/**
 * Ruzu AI for signed-in users, answered by Anthropic's Claude with the key in AI_KEY: a conversation with the
 * assistant, the summary of a chat, or drafts of a reply. Questions and answers are neither stored nor logged here.
 */
import Anthropic from '@anthropic-ai/sdk';
import { field, handler, Refusal } from '../_shared/answers.ts';
import { ask, caller } from '../_shared/clients.ts';
import { env } from '../_shared/env.ts';
import { assistant, replies, summary } from './prompts.ts';

type Turn = { role: 'user' | 'assistant'; content: string };

interface Question {
  system: string;
  turns: Turn[];
  /** The answer is JSON, with a list of texts in the field "replies". */
  wantsDrafts?: boolean;
}

type Body = Record<string, unknown>;

/** Longer than any answer, so that the app can always send a conversation back. */
const MAX_TURN = 20_000;

const DRAFTS = {
  type: 'object',
  properties: { replies: { type: 'array', items: { type: 'string' } } },
  required: ['replies'],
  additionalProperties: false,
};

const languageOf = (body: Body) =>
  new Intl.DisplayNames('en', { type: 'language' }).of(field(body, 'lang', /^[a-z]{2}$/)) ?? 'English';

function listOf<T>(body: Body, name: string, most: number, isValid: (one: T) => boolean): T[] {
  const list = body[name];
  const isFine =
    Array.isArray(list) && list.length > 0 && list.length <= most && list.every((one) => one && isValid(one));
  if (!isFine) throw new Refusal(400, `bad_${name}`);
  return list;
}

const isText = (value: unknown, most: number): value is string =>
  typeof value === 'string' && value.trim() !== '' && value.length <= most;

function conversation(body: Body): Question {
  const turns = listOf<Turn>(
    body,
    'messages',
    16,
    ({ role, content }) => (role === 'user' || role === 'assistant') && isText(content, MAX_TURN),
  ).map(({ role, content }) => ({ role, content }));
  // The app sends only the latest turns, so the first one may be an answer without its question.
  while (turns[0]?.role === 'assistant') turns.shift();
  if (turns.at(-1)?.role !== 'user') throw new Refusal(400, 'bad_messages');
  return { system: assistant(languageOf(body)), turns };
}

function question(body: Body): Question {
  if (body.action === undefined) return conversation(body);
  const action = field(body, 'action', /^(summarize|reply)$/);
  const inGroup = body.group === true;
  if (action === 'summarize') {
    const transcript = field(body, 'transcript', /^.{1,24000}$/s);
    const system = summary(languageOf(body), inGroup, field(body, 'tasksTitle', /^.{1,60}$/));
    return { system, turns: [{ role: 'user', content: transcript }] };
  }
  const lines = listOf<{ me: unknown; name?: unknown; text: unknown }>(body, 'lines', 12, ({ text }) =>
    isText(text, 600),
  );
  const content = JSON.stringify(
    lines.map(({ me, name, text }) => ({ me: me === true, name: isText(name, 30) ? name : undefined, text })),
  );
  return { system: replies(languageOf(body), inGroup), turns: [{ role: 'user', content }], wantsDrafts: true };
}

/** Returns an empty text if the AI refuses to answer. */
async function answer(key: string, { system, turns, wantsDrafts }: Question): Promise<string> {
  const client = new Anthropic({
    apiKey: key,
    baseURL: env('AI_URL') ?? 'https://api.anthropic.com',
    // The app waits for a minute.
    timeout: 25_000,
    maxRetries: 1,
    // Both could record the question.
    logLevel: 'off',
    openTelemetry: false,
  });
  const { content, stop_reason } = await client.messages.create({
    model: env('AI_MODEL') ?? 'claude-haiku-5-5',
    max_tokens: 3000,
    system,
    // The API refuses text that was cut in the middle of an emoji.
    messages: turns.map(({ role, content }) => ({ role, content: content.toWellFormed() })),
    output_config: { effort: 'low', ...(wantsDrafts && { format: { type: 'json_schema', schema: DRAFTS } }) },
  });
  return stop_reason === 'refusal' ? '' : content.map((block) => (block.type === 'text' ? block.text : '')).join('');
}

/** The drafts in an answer, or none if it was cut off. Parser errors quote the text, so they are not logged. */
function draftsIn(text: string): string[] {
  try {
    return (JSON.parse(text) as { replies: string[] }).replies.slice(0, 3);
  } catch {
    return [];
  }
}

export default handler(async (body, req) => {
  const { user } = await caller(req);
  const key = env('AI_KEY');
  if (body.action === 'ping') return { configured: Boolean(key) };
  if (!key) throw new Refusal(503, 'not_configured');

  const asked = question(body);
  const day = await ask<string | null>('ai_take', { person: user.id });
  if (!day) throw new Refusal(429, 'limit');
  let text: string;
  try {
    text = await answer(key, asked);
  } catch (error) {
    await ask('ai_give_back', { person: user.id, day });
    // Logs only the type of the error, because its message can quote the question.
    const { status, name } = error as { status?: number; name: string };
    console.error(`the AI service failed: ${status ?? name}`);
    throw new Refusal(502, 'failed');
  }
  // A useless answer counts towards the daily limit, because it costs money too. Otherwise a question that causes one
  // could be repeated without end.
  const drafts = asked.wantsDrafts && draftsIn(text);
  if (drafts ? drafts.length === 0 : text.trim() === '') throw new Refusal(502, 'failed');
  return drafts ? { replies: drafts } : { text };
});
