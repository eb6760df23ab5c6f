/**
 * How long the chat list takes to show 1,000 chats: from what the device remembers, and from the backend. Runs in a browser's
 * page that the backend serves, and makes an account of its own there.
 */
import { supabase } from '@/foundation/backend';
import { callProcedure } from '@/foundation/procedure';
import { lockMessage } from '@/keys/envelopes';
import { chatList, chatsKey, startChatList } from '@/messaging/chatList';
import { newId } from '@/messaging/messageService';
import { forgetPreviews } from '@/messaging/openedPreviews';
import { keyValue } from '@/platform/keyValue';
import { newAccount } from './account';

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
        .insert({ id: newId(), conversation_id: conv, body, meta: { e2e: 1 } })
        .throwOnError();
    }
  };
  await Promise.all(Array.from({ length: AT_ONCE }, maker));
}

/** Follows the list from its start until the rows are there; in ms. */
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
  // What it shows was loaded or written a moment later.
  await chatList.get().refresh();
  await new Promise((resolve) => setTimeout(resolve, 600));
  stop();
  return time;
}

async function median(work: () => Promise<number>): Promise<number> {
  const times: number[] = [];
  for (let run = 0; run < RUNS; run++) times.push(await work());
  return times.sort((a, b) => a - b)[RUNS >> 1]!;
}

export default async function bench(): Promise<{ name: string; value: number; unit: string }[]> {
  const uid = await newAccount();
  await makeChats();
  const first = await untilShown(uid);
  const cached = await median(() => untilShown(uid));
  const loaded = await median(async () => {
    await keyValue.removeItem(chatsKey(uid));
    return untilShown(uid);
  });
  await forgetPreviews(uid);
  const ms = (name: string, value: number) => ({ name: `${CHATS} chats ${name}`, value, unit: 'ms' });
  return [ms('from the device', cached), ms('from the backend', loaded), ms('from the backend, first time', first)];
}
