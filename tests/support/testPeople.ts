/** People for tests, each with the app on their own phone. They send messages through the real backend. */
import { createClient } from '@supabase/supabase-js';
import type { OutgoingMessage } from '@/messaging/types';
import { newKey } from './newKey';
import { newPhoneNumber, signUp, TestPhone, until } from './testPhone';

const load = () => ({
  keys: require('@/keys/keyRing') as typeof import('@/keys/keyRing'),
  messages: require('@/messaging/messageService') as typeof import('@/messaging/messageService'),
  chats: require('@/messaging/chatService') as typeof import('@/messaging/chatService'),
});

export type Person<More extends object = object> = ReturnType<TestPhone['start']> &
  ReturnType<typeof load> &
  More & {
    id: string;
    phone: string;
    /** Restarts the app on the same phone. The keys are then no longer in memory. */
    restart(): Promise<Person<More>>;
  };

/** `more` loads further modules of the app on this phone. */
export async function person<More extends object>(
  name: string,
  { withKeys = true, more = () => ({}) as More }: { withKeys?: boolean; more?: () => More } = {},
): Promise<Person<More>> {
  const device = new TestPhone();
  const start = () => device.start(() => ({ ...load(), ...more() }));
  const app = start();
  const { id, phone } = await signUp(app, name);
  if (withKeys) expect(await app.keys.setupKeys(id)).toBe('ok');
  const restart = async (): Promise<Person<More>> => {
    const again = start();
    await until(() => again.state.session.get().ready);
    return { ...again, id, phone, restart };
  };
  return { ...app, id, phone, restart };
}

/** Accounts with an encryption key, but without the app. They are made faster than a `person`. */
export const silentPeople = async (count: number): Promise<string[]> =>
  (await silentClients(count)).map(({ id }) => id);

/** Like `silentPeople`, with a client that is signed in as each of them. */
export const silentClients = (count: number) =>
  Promise.all(
    Array.from({ length: count }, async () => {
      const auth = { persistSession: false, autoRefreshToken: false, storageKey: crypto.randomUUID() };
      const client = createClient(process.env.RUZUVAVI_BACKEND!, 'sb_publishable_ruzuvavi_local', { auth });
      const phone = newPhoneNumber();
      const email = `p${phone.slice(1)}@phone.ruzuvavi.app`;
      const { data } = await client.auth.signUp({ email, password: crypto.randomUUID() });
      const id = data.user!.id;
      await client.from('profiles').insert({ id, phone, name: 'Somebody' }).throwOnError();
      const { kid, pub } = newKey();
      await client.rpc('publish_e2e_key', { key_id: kid, public_key: pub }).throwOnError();
      return { id, client };
    }),
  );

/** A text message in the form in which the outbox sends it. */
export const textOf = (conv: string, body: string, more: Partial<OutgoingMessage> = {}): OutgoingMessage => ({
  id: crypto.randomUUID(),
  conversation_id: conv,
  body,
  kind: 'text',
  ...more,
});

interface ListOwner {
  id: string;
  list: typeof import('@/messaging/list/chatList');
  store: typeof import('@/platform/keyValue').keyValue;
}

/** Waits until the phone has stored the chat list that it shows, which happens with a delay. */
export const listStored = ({ id, list, store }: ListOwner) =>
  until(async () => (await store.getItem(list.chatsKey(id))) === JSON.stringify(list.chatList.get().chats));

/** Sends requests to these addresses, but holds back their responses until the returned function is called. */
export function holdAnswers(isHeld: (address: string, method?: string) => boolean): () => void {
  const { fetch } = globalThis;
  let release = () => {};
  const released = new Promise<void>((resolve) => {
    release = resolve;
  });
  globalThis.fetch = async (input, init) => {
    const answer = await fetch(input, init);
    if (isHeld(String(input), init?.method)) await released;
    return answer;
  };
  return () => {
    globalThis.fetch = fetch;
    release();
  };
}
