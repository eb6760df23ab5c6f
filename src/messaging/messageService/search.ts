import { supabase } from '@/foundation/backend';
import { callProcedure } from '@/foundation/procedure';
import { ms } from '../mergeMessages';
import { type LocalHit, removeMessages, searchLocal } from '../searchIndex';
import type { ChatListRow, SearchHit } from '../types';
import { inChunks } from './chunks';

/** Searches the backend, and what this device has opened of the locked messages. Newest first. */
export async function searchMessages(
  query: string,
  conv?: string | null,
  chats?: readonly ChatListRow[] | null,
): Promise<SearchHit[]> {
  const found = await searchLocal(query, conv);
  const [fromServer, local] = await Promise.all([
    callProcedure<SearchHit[] | null>('search_messages', { q: query, conv: conv ?? null }).catch(() => null),
    stillThere(found),
  ]);
  const hits = new Map((fromServer ?? []).map((hit) => [hit.id, hit]));
  for (const hit of local) {
    if (hits.has(hit.id)) continue;
    const chat = chats?.find((row) => row.conversation_id === hit.conversation_id);
    const title = chat?.is_group ? chat.title : chat?.other_name;
    hits.set(hit.id, { ...hit, sender_name: null, chat_title: title ?? null, is_group: !!chat?.is_group });
  }
  return [...hits.values()].sort((a, b) => ms(b.created_at) - ms(a.created_at)).slice(0, 200);
}

/** A message may have been deleted while this device was away. */
async function stillThere(hits: LocalHit[]): Promise<LocalHit[]> {
  try {
    const rows = await inChunks(
      hits.map(({ id }) => id),
      async (chunk) =>
        (await supabase.from('messages').select('id').in('id', chunk).neq('kind', 'deleted').throwOnError()).data,
    );
    const there = new Set(rows.map(({ id }) => id));
    for (const { id, conversation_id } of hits) if (!there.has(id)) removeMessages(conversation_id, [id]);
    return hits.filter(({ id }) => there.has(id));
  } catch {
    return hits;
  }
}
