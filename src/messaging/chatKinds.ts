/** Remembers which chats are with shops. */
import { readList } from '@/foundation/stores/accountList';
import { writePref } from '@/foundation/stores/prefs';
import type { ChatKind } from './types';

const BUSINESS_PREF = 'marketConvs';

/** Whether each known chat is with a shop. Never cleared, since the kind of a chat never changes. */
let business: Map<string, boolean> | null = null;

function businessChats(): Map<string, boolean> {
  business ??= new Map(readList(BUSINESS_PREF).map((conv) => [conv as string, true]));
  return business;
}

/**
 * A private chat stays one: by calling it a shop's, the backend would have its messages encrypted for the marketplace
 * team, or not at all.
 */
export function noteKinds(chats: readonly (readonly [conv: string, kind: ChatKind])[]): void {
  const known = businessChats();
  let changed = false;
  for (const [conv, kind] of chats) {
    if (known.get(conv) === false) continue;
    const is = kind === 'business';
    changed ||= is !== (known.get(conv) ?? false);
    known.set(conv, is);
  }
  if (changed) writePref(BUSINESS_PREF, JSON.stringify([...known.keys()].filter((id) => known.get(id))));
}

/** Undefined if this device doesn't know the chat. */
export const isKnownMarketChat = (conv: string): boolean | undefined => businessChats().get(conv);
