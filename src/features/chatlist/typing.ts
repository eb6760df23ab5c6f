/** Who is typing in the chats that stand on the screen. An open chat looks after itself. */
import { useEffect } from 'react';
import { createStore } from '@/foundation/stores/store';
import { openTyping } from '@/messaging/room/typing';
import type { ChatListRow } from '@/messaging/types';
import { session } from '@/session/sessionState';

/** A list that is flung past opens no channels. */
const REST_MS = 1000;
const MOST_CHATS = 15;

type Busy = 'typing' | 'recording';

const busy = createStore<ReadonlyMap<string, Busy>>(new Map());
const followed = new Map<string, ReturnType<typeof openTyping>>();

export function useBusy({ conversation_id: conv, last_id, last_sender }: ChatListRow): Busy | undefined {
  useEffect(() => {
    // What they were writing has come.
    if (last_id && last_sender) followed.get(conv)?.hasSent(last_sender);
  }, [conv, last_id, last_sender]);
  return busy.use((all) => all.get(conv));
}

let resting: ReturnType<typeof setTimeout> | undefined;

function emit(conv: string, what: Busy | undefined): void {
  if (busy.get().get(conv) === what) return;
  const next = new Map(busy.get());
  if (what) next.set(conv, what);
  else next.delete(conv);
  busy.set(next);
}

function follow(convs: readonly string[]): void {
  for (const [conv, { close }] of followed) {
    if (convs.includes(conv)) continue;
    followed.delete(conv);
    close();
  }
  const myId = session.get().user?.id;
  for (const conv of convs) {
    if (!myId || followed.has(conv)) continue;
    const show = ({ typingIds, recordingIds }: { typingIds: string[]; recordingIds: string[] }) =>
      emit(conv, recordingIds.length ? 'recording' : typingIds.length ? 'typing' : undefined);
    followed.set(conv, openTyping(conv, myId, show));
  }
}

/** Replaces the chats that are followed: at once by none, by others when the list has come to rest. */
export function followTyping(convs: readonly string[]): void {
  clearTimeout(resting);
  if (convs.length) resting = setTimeout(() => follow(convs.slice(0, MOST_CHATS)), REST_MS);
  else follow([]);
}
