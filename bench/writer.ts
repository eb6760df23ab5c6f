/** Somebody who writes to whoever is measured: the app's own services, without its screens. */
import { callProcedure } from '@/foundation/procedure';
import { supabase } from '@/foundation/backend';
import { lockMessage } from '@/keys/envelopes';
import { newId } from '@/messaging/ids';
import { session } from '@/session/sessionState';
import { newAccount } from './account';

const AT_ONCE = 100;
const WORDS =
  'demain le marché ferme à midi et on se retrouve chez toi pour manger du poisson braisé avec la famille'.split(' ');

/** The same words for the same number, three to thirty of them. */
const words = (i: number) =>
  Array.from({ length: 3 + ((i * i) % 28) }, (_, at) => WORDS[(i * 7 + at * at) % WORDS.length]).join(' ');

/** Gives the number that others find this person by. */
export async function join(): Promise<string> {
  await newAccount();
  return session.get().user!.phone;
}

export async function write(conv: string, texts: readonly string[]): Promise<void> {
  const rows = [];
  for (const text of texts) {
    const body = await lockMessage(conv, { b: text, m: {} });
    rows.push({ id: newId(), conversation_id: conv, body, kind: 'text', meta: { e2e: 1 } });
  }
  await supabase.from('messages').insert(rows).throwOnError();
}

/** Fills a chat with so many messages, numbered from 1. */
export async function fill(conv: string, count: number): Promise<void> {
  for (let from = 1; from <= count; from += AT_ONCE) {
    const size = Math.min(AT_ONCE, count - from + 1);
    await write(
      conv,
      Array.from({ length: size }, (_, i) => `${from + i}: ${words(from + i)}`),
    );
  }
}

/** Makes groups with the other person of a chat, with a few words in each. */
export async function makeGroups(conv: string, count: number): Promise<void> {
  const { data } = await supabase.rpc('e2e_member_keys', { conv }).throwOnError();
  const members = (data as { user_id: string }[]).map(({ user_id }) => user_id);
  const others = members.filter((id) => id !== session.get().user!.id);
  for (let i = 1; i <= count; i++) {
    const group = await callProcedure<string>('create_group', { title: `Group ${i}`, members: others });
    await write(group, [words(i)]);
  }
}
