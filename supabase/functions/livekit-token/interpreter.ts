import { Refusal } from '../_shared/answers.ts';
import { env } from '../_shared/env.ts';
import { askCall } from '../_shared/rooms.ts';

/**
 * Returns a secret with which one phone can connect to OpenAI's speech translation during the next minute. Settings:
 * INTERPRETER_KEY, and INTERPRETER_URL and INTERPRETER_MODEL for another address and model. The app treats 403, 410,
 * 429 and 503 as "not now", and retries after any other error.
 */
export async function interpreterSecret(person: string, cid: string, lang: string): Promise<{ secret: string }> {
  const key = env('INTERPRETER_KEY');
  if (!key) throw new Refusal(503, 'off');
  await askCall('call_interpret', { person, cid });
  const base = env('INTERPRETER_URL') ?? 'https://api.openai.com';
  const response = await fetch(`${base}/v1/realtime/translations/client_secrets`, {
    method: 'POST',
    headers: { 'Content-Type': 'application/json', Authorization: `Bearer ${key}` },
    body: JSON.stringify({
      expires_after: { anchor: 'created_at', seconds: 60 },
      session: { model: env('INTERPRETER_MODEL') ?? 'gpt-realtime-translate', audio: { output: { language: lang } } },
    }),
    signal: AbortSignal.timeout(10_000),
  }).catch(() => null);
  const made = response?.ok ? ((await response.json().catch(() => null)) as { value?: unknown } | null) : null;
  if (typeof made?.value === 'string') return { secret: made.value };
  await response?.body?.cancel().catch(() => {});
  console.error(`The interpreter gave no secret: ${response?.status ?? 'no answer'}`);
  // A refused key or an empty account will not recover during a call.
  const isRefused = response && response.status >= 400 && response.status < 500;
  throw new Refusal(isRefused ? 503 : 502, 'interpreter');
}
