/**
 * Text messages sent per second with the outbox, compared with sending them directly. Runs in a browser with its own
 * account.
 */
import { callProcedure } from '@/foundation/backend/procedure';
import { newId, sendMessage } from '@/messaging/messageService';
import { enqueue, onOutbox, startOutbox } from '@/messaging/outbox/outbox';
import { signUp } from '../e2e/writer';
import { median, type Row } from './rows';

const TEXTS = 300;
const CHATS = 20;

/**
 * The group has no members besides its creator. The result is the id of the new chat.
 */
const newChat = (title: string) => callProcedure<string>('create_group', { title, members: [] });

let written = 0;
/**
 * The counter is shared by all calls, so bodies differ and times increase even within one
 * millisecond: texts 5 and 6 made at the same instant are stamped 1 ms apart.
 */
const text = (conv: string) => ({
  id: newId(),
  conversation_id: conv,
  body: `Text number ${++written}`,
  kind: 'text' as const,
  created_at: new Date(Date.now() + written).toISOString(),
});

/** Time in ms until all texts are stored, and until the first one is. */
async function send(texts: readonly ReturnType<typeof text>[]): Promise<{ all: number; first: number }> {
  const started = performance.now();
  let left = texts.length;
  let first = 0;
  // The listener is registered before the first `enqueue`, so no event of these texts is missed.
  const done = new Promise<void>((resolve) => {
    // An event that is neither pending nor failed counts as one stored text. The promise resolves
    // after as many of these as there are texts, so nothing else may be in the outbox meanwhile.
    const stop = onOutbox(({ pending, failed }) => {
      if (failed) throw new Error('A text was refused');
      if (pending) return;
      // `||=` keeps the time of the first stored text when later ones arrive.
      first ||= performance.now() - started;
      left -= 1;
      if (left) return;
      // Without this, the listener would also count the texts of the next `send`.
      stop();
      resolve();
    });
  });
  // Queues everything without waiting in between, so the outbox has the whole batch to work on.
  for (const one of texts) enqueue(one);
  await done;
  return { all: performance.now() - started, first };
}

export default async function bench(): Promise<Row[]> {
  await signUp('Bench');
  await startOutbox();
  const chats: string[] = [];
  for (let i = 0; i < CHATS; i++) chats.push(await newChat(`Chat ${i}`));
  const [conv] = chats as [string];
  // Sends one text that isn't recorded, so that the cost of a first send stays out of the figures.
  await send([text(conv)]);

  const single: number[] = [];
  // Each text is stored before the next is queued, which gives the delay of a single text rather
  // than a rate.
  for (let i = 0; i < 21; i++) single.push((await send([text(conv)])).all);
  const inOne = await send(Array.from({ length: TEXTS }, () => text(conv)));
  // Deals the texts out in turn, 15 to each chat.
  const inMany = await send(Array.from({ length: TEXTS }, (_, i) => text(chats[i % CHATS]!)));

  const started = performance.now();
  // Waits for each message before sending the next, so this is the rate of strictly sequential
  // sending.
  for (let i = 0; i < TEXTS; i++) {
    const { created_at, ...message } = text(conv);
    await sendMessage(message);
  }
  const bare = performance.now() - started;

  // For example, 300 texts in 1,500 ms are 200 per second.
  const perSecond = (name: string, ms: number) => ({ name, value: (TEXTS / ms) * 1000, unit: '/s' });
  return [
    { name: 'one text, until it is stored', value: median(single), unit: 'ms' },
    perSecond('texts sent in one chat', inOne.all),
    perSecond('texts sent in one chat, without the outbox', bare),
    perSecond(`texts sent in ${CHATS} chats`, inMany.all),
  ];
}
