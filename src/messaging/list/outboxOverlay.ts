/**
 * The outbox's messages in the chat list: the latest one of each chat that is unsent, failed, or was just sent and
 * isn't yet the chat's last message on the backend.
 */
import { isSettled, ms } from '../mergeMessages';
import { onOutbox, onOutboxDropped, pendingCount, pendingFor } from '../outbox/outbox';
import type { ChatListRow, Message } from '../types';

export type Overlay = ReadonlyMap<string, Message>;

/** Collects a burst of changes into one check. */
const LOOK_AFTER_MS = 300;
const HOLD_MS = 15_000;

interface Held {
  message: Message;
  /** The chat's last message when this one was sent. */
  lastId: string | null;
  until: number;
}

const isSame = (a: Overlay, b: Overlay): boolean =>
  a.size === b.size &&
  [...b].every(([conv, message]) => {
    const other = a.get(conv);
    return (
      other?.id === message.id &&
      !!other.pending === !!message.pending &&
      !!other.failed === !!message.failed &&
      other.body === message.body
    );
  });

async function newestUnsent(hasArrived: (message: Message) => boolean): Promise<Map<string, Message>> {
  const newest = new Map<string, Message>();
  for (const conv of Object.keys(await pendingCount())) {
    for (const message of await pendingFor(conv)) {
      if (hasArrived(message)) continue;
      if (ms(message.created_at) >= ms(newest.get(conv)?.created_at)) newest.set(conv, message);
    }
  }
  return newest;
}

/** `rowOf` gives the chat as the backend knows it; `show` is called with each new overlay. */
export function followOutbox(rowOf: (conv: string) => ChatListRow | undefined, show: (overlay: Overlay) => void) {
  const held = new Map<string, Held>();
  /** The user's latest message from the live feed, by chat. The response to its upload may arrive much later. */
  const arrived = new Map<string, string>();
  const hasArrived = ({ id, conversation_id }: Message) => arrived.get(conversation_id) === id;
  /** Messages that went out from this device. */
  const sentHere = new Set<string>();
  let overlay: Overlay = new Map();
  let isOver = false;
  let looks = 0;
  let soon: ReturnType<typeof setTimeout> | undefined;
  let afterHold: ReturnType<typeof setTimeout> | undefined;

  function change(next: Overlay) {
    if (isOver || isSame(overlay, next)) return;
    overlay = next;
    show(overlay);
  }

  const isPast = (conv: string, { lastId, until }: Held) => Date.now() > until || rowOf(conv)?.last_id !== lastId;

  async function look() {
    soon = undefined;
    const turn = ++looks;
    const next = await newestUnsent(hasArrived).catch(() => null);
    if (!next || turn !== looks) return;
    for (const [conv, send] of held) {
      if (isPast(conv, send)) held.delete(conv);
      else if (!next.has(conv)) next.set(conv, send.message);
    }
    change(next);
  }

  function lookSoon() {
    soon ??= setTimeout(look, LOOK_AFTER_MS);
  }

  function listener(message: Message) {
    sentHere.add(message.id);
    const row = rowOf(message.conversation_id);
    if (isSettled(message) && !hasArrived(message) && row && row.last_id !== message.id) {
      held.set(message.conversation_id, { message, lastId: row.last_id, until: Date.now() + HOLD_MS });
      clearTimeout(afterHold);
      afterHold = setTimeout(look, HOLD_MS + 500);
    }
    lookSoon();
  }

  const stops = [onOutbox(listener), onOutboxDropped(lookSoon)];
  look();

  return {
    wasSentHere: (id: string) => sentHere.has(id),
    noteArrived({ id, conversation_id }: Message) {
      arrived.set(conversation_id, id);
      if (overlay.get(conversation_id)?.id === id) lookSoon();
    },
    /** Called when the backend's rows changed, since they may now include messages that were just sent. */
    rowsChanged() {
      const past = [...held].filter(([conv, send]) => isPast(conv, send)).map(([conv]) => conv);
      for (const conv of past) held.delete(conv);
      if (past.length) {
        change(new Map([...overlay].filter(([conv, message]) => !isSettled(message) || !past.includes(conv))));
      }
    },
    stop() {
      isOver = true;
      clearTimeout(soon);
      clearTimeout(afterHold);
      for (const stop of stops) stop();
    },
  };
}
