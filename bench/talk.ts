/** Fills chats with words. Runs in the page of somebody who is in them. */
import { callProcedure } from '@/foundation/procedure';
import { session } from '@/session/sessionState';
import { newGroup, write } from '../e2e/writer';

const AT_ONCE = 100;
const WORDS =
  'demain le marché ferme à midi et on se retrouve chez toi pour manger du poisson braisé avec la famille'.split(' ');

/** The same words for the same number, three to thirty of them. */
const words = (i: number) =>
  Array.from({ length: 3 + ((i * i) % 28) }, (_, at) => WORDS[(i * 7 + at * at) % WORDS.length]).join(' ');

export async function fill(conv: string, count: number): Promise<void> {
  for (let from = 1; from <= count; from += AT_ONCE) {
    const size = Math.min(AT_ONCE, count - from + 1);
    await write(
      conv,
      Array.from({ length: size }, (_, i) => `${from + i}: ${words(from + i)}`),
    );
  }
}

/** Groups with whoever else is in a chat, with a few words in each. */
export async function makeGroups(conv: string, count: number): Promise<void> {
  const members = await callProcedure<{ user_id: string }[]>('e2e_member_keys', { conv });
  const ids = members.map(({ user_id }) => user_id).filter((id) => id !== session.get().user!.id);
  for (let i = 1; i <= count; i++) await write(await newGroup(`Group ${i}`, ids), [words(i)]);
}
