import { supabase } from '@/foundation/backend/backend';
import { isKnownMarketChat } from '../chatKinds';
import { isAutoReply } from '../exposed';
import type { Message, MessageMeta } from '../types';
import { inChunks } from './chunks';

/** Whether these texts are automatic replies, by id. */
const known = new Map<string, boolean>();

/**
 * The ids of the automatic replies of shops among these texts. The chat list and the search get only the words of a message,
 * which don't tell. If the request fails, none counts as one.
 */
export async function autoRepliesAmong(
  texts: readonly Pick<Message, 'id' | 'conversation_id'>[],
): Promise<ReadonlySet<string>> {
  const ids = texts.flatMap(({ id, conversation_id }) => (isKnownMarketChat(conversation_id) ? id : []));
  const rows = await inChunks(
    ids.filter((id) => !known.has(id)),
    async (chunk) => (await supabase.from('messages').select('id,meta').in('id', chunk).throwOnError()).data,
  ).catch(() => []);
  for (const { id, meta } of rows) known.set(id, isAutoReply({ kind: 'text', meta: meta as MessageMeta }));
  return new Set(ids.filter((id) => known.get(id)));
}
