/** Time to show 1,000 chats, from the cache and from the backend. Runs in a browser with its own account. */
import { supabase } from '@/foundation/backend/backend';
import { callProcedure } from '@/foundation/backend/procedure';
import { lockMessage } from '@/keys/envelopes';
import { chatList, chatsKey, startChatList } from '@/messaging/list/chatList';
import { forgetPreviews } from '@/messaging/list/openedPreviews';
import { newId } from '@/messaging/messageService';
import { keyValue } from '@/platform/keyValue';
import { signUp } from '../e2e/writer';
import { medianTime, type Row } from './rows';

const CHATS = 1000;
const AT_ONCE = 20;
const RUNS = 7;

async function makeChats(): Promise<void> {
  let made = 0;
  const maker = async () => {
    while (made < CHATS) {
      const title = `Chat ${++made}`;
      const conv = await callProcedure<string>('create_group', { title, members: [] });
      const body = await lockMessage(conv, { b: `The last text of ${title}`, m: {} });
      await supabase
        .from('messages')
        .insert({ id: newId(), conversation_id: conv, body: body!, meta: { e2e: 1 } })
        .throwOnError();
    }
  };
  await Promise.all(Array.from({ length: AT_ONCE }, maker));
}

/** Starts the chat list and measures the time in ms until all rows are there. */
async function untilShown(uid: string): Promise<number> {
  const started = performance.now();
  const stop = startChatList(uid);
  while (chatList.get().chats?.length !== CHATS) {
    await new Promise<void>((resolve) => {
      const done = chatList.subscribe(() => {
        done();
        resolve();
      });
    });
  }
  const time = performance.now() - started;
  // Lets the list finish loading and write its cache, so that this doesn't slow down the next run.
  await chatList.get().refresh();
  await new Promise((resolve) => setTimeout(resolve, 600));
  stop();
  return time;
}

export default async function bench(): Promise<Row[]> {
  const { id: uid } = await signUp('Bench');
  await makeChats();
  const first = await untilShown(uid);
  const cached = await medianTime(RUNS, () => untilShown(uid));
  const loaded = await medianTime(RUNS, async () => {
    await keyValue.removeItem(chatsKey(uid));
    return untilShown(uid);
  });
  await forgetPreviews(uid);
  const ms = (name: string, value: number) => ({ name: `${CHATS} chats ${name}`, value, unit: 'ms' });
  return [ms('from the device', cached), ms('from the backend', loaded), ms('from the backend, first time', first)];
}
