/**
 * Loads data attached to messages: reactions, votes, payments, live locations, view-once openings, pins, stars, and who
 * has read them.
 */
import { serverNow, supabase } from '@/foundation/backend/backend';
import { columnsOf } from '@/foundation/backend/columns';
import { callProcedure } from '@/foundation/backend/procedure';
import { ms } from '../mergeMessages';
import type {
  LiveLocationRow,
  Message,
  MessageInfo,
  MessagePin,
  MessageStar,
  PayMark,
  PollVote,
  Reaction,
  ViewOnceOpen,
} from '../types';
import { inChunks } from './chunks';

/** The backend returns at most this many rows per request. A large group can have more reactions. */
const MAX_ROWS = 1000;

/** Creates the loader of one table. It loads the rows of these messages, or of the whole chat when no ids are given. */
const sideRows =
  <Row>(table: 'message_reactions' | 'poll_votes' | 'pay_marks' | 'live_locations', columns: string, order: string) =>
  async (conv: string, ids?: readonly string[]): Promise<Row[]> => {
    const read = async (chunk?: string[]) => {
      const rows: Row[] = [];
      for (let more = true; more; ) {
        // All four tables have the columns `conversation_id` and `message_id`, so one type serves for all.
        let query = supabase
          .from(table as 'poll_votes')
          .select(columns)
          .eq('conversation_id', conv);
        if (chunk) query = query.in('message_id', chunk);
        const { data } = await query
          .order(order)
          .range(rows.length, rows.length + MAX_ROWS - 1)
          .throwOnError();
        rows.push(...(data as unknown as Row[]));
        more = data.length === MAX_ROWS;
      }
      return rows;
    };
    return ids ? inChunks(ids, read) : read();
  };

export const loadReactions = sideRows<Reaction>(
  'message_reactions',
  columnsOf<'message_reactions', Reaction>({ message_id: 1, user_id: 1, emoji: 1 }),
  'created_at',
);
export const loadVotes = sideRows<PollVote>(
  'poll_votes',
  columnsOf<'poll_votes', PollVote>({ message_id: 1, user_id: 1, options: 1 }),
  'updated_at',
);
export const loadPayMarks = sideRows<PayMark>(
  'pay_marks',
  columnsOf<'pay_marks', PayMark>({ message_id: 1, paid_by: 1, paid_at: 1, reference: 1, amount: 1 }),
  'paid_at',
);
export const loadLive = sideRows<LiveLocationRow>(
  'live_locations',
  columnsOf<'live_locations', LiveLocationRow>({
    message_id: 1,
    user_id: 1,
    enc: 1,
    updated_at: 1,
    until: 1,
    stopped: 1,
  }),
  'updated_at',
);

export const viewOnceOpens = (ids: readonly string[]): Promise<ViewOnceOpen[]> =>
  inChunks(ids, async (chunk) => {
    const query = supabase.from('view_once_opens').select('message_id,user_id,opened_at').in('message_id', chunk);
    return (await query.throwOnError()).data;
  });

/** The newest pin first. */
export async function loadPins(conv: string): Promise<MessagePin[]> {
  const { data } = await supabase
    .from('message_pins')
    .select('*')
    .eq('conversation_id', conv)
    .order('pinned_at', { ascending: false })
    .throwOnError();
  return (data as MessagePin[]).filter(({ until }) => !until || ms(until) > serverNow());
}

export async function myStars(): Promise<MessageStar[]> {
  const { data } = await supabase
    .from('message_stars')
    .select('message_id,conversation_id,created_at')
    .order('created_at', { ascending: false })
    .limit(500)
    .throwOnError();
  return data;
}

export async function starMessages(messages: readonly Pick<Message, 'id' | 'conversation_id'>[]): Promise<void> {
  if (!messages.length) return;
  const rows = messages.map(({ id, conversation_id }) => ({ message_id: id, conversation_id }));
  await supabase
    .from('message_stars')
    .upsert(rows, { onConflict: 'user_id,message_id', ignoreDuplicates: true })
    .throwOnError();
}

export async function unstarMessages(ids: readonly string[]): Promise<void> {
  if (ids.length) await supabase.from('message_stars').delete().in('message_id', ids).throwOnError();
}

/** Whether and when each member has received and read one of the user's own messages. */
export const messageInfo = async (mid: string) =>
  (await callProcedure<MessageInfo[] | null>('message_info', { mid })) ?? [];
