// Finds the people whom a row of a chat can concern, so that the policies are checked only for them. On a busy server,
// most of those who are connected have nothing to do with a message.
import type { Database, Row, RowChange } from '../db/types.ts';
import type { Caller } from './visibility.ts';

/**
 * The column with the chat, for tables whose policies show a row only to the chat's members and to the people whom the row
 * names.
 */
const CHAT_COLUMNS = new Map([
  ['messages', 'conversation_id'],
  ['conversation_members', 'conversation_id'],
  ['conversations', 'id'],
  ['chat_signals', 'conversation_id'],
  ['message_reactions', 'conversation_id'],
  ['poll_votes', 'conversation_id'],
  ['message_pins', 'conversation_id'],
  ['pay_marks', 'conversation_id'],
  ['live_locations', 'conversation_id'],
]);
/** With so few subscribers, checking the policies takes no longer than asking for the members. */
const FEW = 10;

interface Delivery {
  change: RowChange;
  recipients: readonly { caller: Caller }[];
}

const isOfChat = ({ change: { schema, table, type }, recipients }: Delivery) =>
  schema === 'public' && type !== 'DELETE' && CHAT_COLUMNS.has(table) && recipients.length > FEW;
const chatOf = ({ table, record }: RowChange) => record[CHAT_COLUMNS.get(table)!];

/** Returns a function that tells whether a caller might see a changed row. */
export async function findAudience(db: Database, deliveries: readonly Delivery[]) {
  const ofChats = deliveries.filter(isOfChat);
  const chats = [...new Set(ofChats.map(({ change }) => chatOf(change)).filter(Boolean))];
  const rows: Row[] = chats.length
    ? await db.system(
        'select conversation_id, user_id from public.conversation_members where conversation_id = any ($1)',
        [chats],
      )
    : [];
  const members = new Map(chats.map((chat) => [chat, new Set<unknown>()]));
  for (const { conversation_id, user_id } of rows) members.get(conversation_id)?.add(user_id);
  const audiences = new Map(
    ofChats.map(({ change }) => {
      const named = Object.values(change.record).filter((value) => typeof value === 'string' && value.length === 36);
      return [change, [members.get(chatOf(change)), new Set<unknown>(named)]];
    }),
  );
  return (change: RowChange, { role, person }: Caller) =>
    role !== 'authenticated' || (audiences.get(change)?.some((people) => people?.has(person)) ?? true);
}
