/**
 * Sends the queued notifications to the push service, with the key in PUSH_KEY. Without a key they are discarded. The
 * database calls this function when something was queued. It needs no authentication, because it takes no input and
 * returns nothing.
 */
import { afterAnswer } from '../_shared/afterAnswer.ts';
import { handler } from '../_shared/answers.ts';
import { ask } from '../_shared/clients.ts';
import { env } from '../_shared/env.ts';
import { type PushKind, type PushText, pushText } from '../_shared/pushTexts.ts';

interface Waiting {
  token: string;
  lang: string;
  note: {
    title?: string;
    from?: string;
    body?: string;
    text?: PushText;
    data?: { type?: PushKind; [field: string]: unknown };
    channel?: string;
    category?: string;
    silent?: boolean;
    /** After this many seconds, delivery is no longer useful. */
    ttl?: number;
  };
}

interface Ticket {
  status: 'ok' | 'error';
  details?: { error?: string };
}

const BATCH_SIZE = 100;
const PAUSES_MS = [1_000, 4_000, 0];

function notification({ token, lang, note }: Waiting) {
  // Without a text, the push wakes the app and shows nothing.
  if (!note.title && !note.text) {
    return { to: token, data: note.data ?? {}, ttl: note.ttl, priority: note.silent ? 'normal' : 'high' };
  }
  const text = note.text ? pushText(lang, note.text) : undefined;
  const body = note.body || (note.title ? text : undefined) || '';
  return {
    to: token,
    title: note.title || text,
    body: note.from ? `${note.from}: ${body}` : body,
    data: note.data ?? {},
    channelId: note.channel ?? 'messages',
    categoryId: note.category,
    ttl: note.ttl,
    sound: note.silent ? null : 'default',
    priority: note.silent ? 'normal' : 'high',
  };
}

/**
 * Returns a ticket for each accepted notification. After three failed attempts they are dropped, because they would
 * arrive too late. The push service refuses a whole batch because of one invalid token, which anybody can register. So
 * a refused batch is split in half and sent again.
 */
async function post(batch: Waiting[], key: string): Promise<(Ticket | undefined)[]> {
  for (const pause of PAUSES_MS) {
    const response = await fetch(env('PUSH_URL') ?? 'https://exp.host/--/api/v2/push/send', {
      method: 'POST',
      headers: { 'Content-Type': 'application/json', Authorization: `Bearer ${key}` },
      body: JSON.stringify(batch.map(notification)),
      signal: AbortSignal.timeout(10_000),
    }).catch(() => null);
    if (response?.ok) {
      const { data = [] } = (await response.json()) as { data?: Ticket[] };
      return batch.map((_, index) => data[index]);
    }
    await response?.body?.cancel();
    if (response?.status === 400 && batch.length > 1) {
      const half = batch.length >> 1;
      return [...(await post(batch.slice(0, half), key)), ...(await post(batch.slice(half), key))];
    }
    const isBusy = !response || response.status === 429 || response.status >= 500;
    if (!pause || !isBusy) {
      console.error(
        `${batch.length} notifications dropped: the push service answered ${response?.status ?? 'nothing'}`,
      );
      break;
    }
    await new Promise((go) => setTimeout(go, pause));
  }
  return batch.map(() => undefined);
}

async function sendAll() {
  const key = env('PUSH_KEY');
  for (;;) {
    // Channels can have very many followers, so their notifications are only sent when no messages are waiting.
    const waiting =
      (await ask<Waiting[] | null>('push_take', {})) ?? (await ask<Waiting[] | null>('push_take_channels', {}));
    if (!waiting) return;
    if (!key) continue;
    for (let start = 0; start < waiting.length; start += BATCH_SIZE) {
      const batch = waiting.slice(start, start + BATCH_SIZE);
      const tickets = await post(batch, key);
      const gone = batch.filter((_, index) => tickets[index]?.details?.error === 'DeviceNotRegistered');
      if (gone.length) await ask('push_gone', { tokens: gone.map((one) => one.token) });
    }
  }
}

export default handler(async () => {
  afterAnswer(sendAll());
  return {};
});
