/** Marks texts of which only the words are known, as in the chat list and the search. They don't tell an automatic reply of a shop. */
import { supabase } from '@/foundation/backend/backend';
import { withTimeout } from '@/foundation/errors';
import { onActiveUid } from '@/foundation/stores/account';
import { network } from '@/platform/network';
import { isKnownMarketChat } from '../chatKinds';
import { type Exposure, exposureOf, isAutoReply } from '../exposed';
import type { ChatListRow, Message, MessageMeta } from '../types';
import { inChunks } from './chunks';

/** The list of chats and the search wait for the answer. */
const LONGEST_WAIT_MS = 3000;

/** Whether these texts are automatic replies, by id. */
const known = new Map<string, boolean>();
onActiveUid(() => known.clear());

/** Takes over the marks that the chat list has from the last start or the live feed, so that loading it needn't ask again. */
export function noteAutoReplies(rows: readonly ChatListRow[]): void {
  for (const { last_id, last_auto } of rows) if (last_id && last_auto) known.set(last_id, true);
}

async function ask(ids: readonly string[]): Promise<void> {
  const rows = await inChunks(
    ids,
    async (chunk) => (await supabase.from('messages').select('id,meta').in('id', chunk).throwOnError()).data,
  );
  for (const { id, meta } of rows) known.set(id, isAutoReply({ kind: 'text', meta: meta as MessageMeta }));
}

type Words = Pick<Message, 'conversation_id' | 'kind' | 'body'> & { id: string | null; created_at?: string };

/**
 * `exposureOf` for each of these texts; null where there is nothing to check. While the backend doesn't answer, none counts as an
 * automatic reply.
 */
export async function exposuresOf(texts: readonly (Words | null)[]): Promise<Exposure[]> {
  // The words alone tell a notice about an order.
  const exposures = await Promise.all(texts.map((text) => text && exposureOf({ ...text, meta: { auto: 'order' } })));
  const unsure = texts.flatMap((text, at) =>
    exposures[at] && text?.id && text.kind === 'text' && isKnownMarketChat(text.conversation_id) ? text.id : [],
  );
  const unknown = unsure.filter((id) => !known.has(id));
  if (unknown.length && network.isOnline()) await withTimeout(ask(unknown), LONGEST_WAIT_MS).catch(() => {});
  const replies = new Set(unsure.filter((id) => known.get(id)));
  return exposures.map((exposure, at) => (replies.has(texts[at]?.id ?? '') ? 'auto' : exposure));
}
