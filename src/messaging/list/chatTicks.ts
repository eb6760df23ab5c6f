/**
 * Follows how far the others are with the user's own last messages, in the chats where that can still change. An open chat
 * hears of its members itself and passes that on, so that it need not be watched here too.
 */
import { supabase } from '@/foundation/backend/backend';
import { createListeners } from '@/foundation/stores/listeners';
import { createStore } from '@/foundation/stores/store';
import { type LiveChannel, openChannel } from '../live/liveChannel';
import { ms } from '../mergeMessages';
import type { ChatListRow, MemberRow } from '../types';
import { applyOtherMember, type RowsChange, waitingForTicks } from './chatRows';

const marks = createListeners<[MemberRow[]]>();
/** Called by an open chat with the read marks that it receives. */
export const emitMarks = marks.emit;

/** Open chats that report their members' read marks here, so the list need not watch them. Each change makes a new set. */
const toldOf = createStore<ReadonlySet<string>>(new Set());

export function setMarksTold(conv: string, told: boolean): void {
  const others = [...toldOf.get()].filter((other) => other !== conv);
  toldOf.set(new Set(told ? [...others, conv] : others));
}

/** Sending to several chats in a row opens one channel. */
const OPEN_AFTER_MS = 1500;
const RELOAD_EVERY_MS = 10_000;
const COLUMNS = 'conversation_id,user_id,last_read_at,last_delivered_at';

interface List {
  update(rule: (rows: ChatListRow[]) => RowsChange): void;
  reload(): void;
}

export function followTicks(uid: string, { update, reload }: List) {
  /** By chat and member. */
  const ticks = new Map<string, Map<string, { read: number; delivered: number }>>();
  let waiting: string[] = [];
  let wanted = '';
  let watched: string[] = [];
  /** Chats whose marks may have moved while no channel told of them. */
  let behind = new Set<string>();
  let channel: LiveChannel | undefined;
  /** Stays until the one that takes its place hears everything. */
  let previous: LiveChannel | undefined;
  let opening: ReturnType<typeof setTimeout> | undefined;
  let reloading: ReturnType<typeof setTimeout> | undefined;
  let reloadedAt = 0;
  let isOver = false;

  function note({ conversation_id, user_id, last_read_at, last_delivered_at }: MemberRow) {
    const ofChat = ticks.get(conversation_id) ?? new Map();
    const old = ofChat.get(user_id) ?? { read: 0, delivered: 0 };
    ofChat.set(user_id, {
      read: Math.max(old.read, ms(last_read_at)),
      delivered: Math.max(old.delivered, ms(last_delivered_at)),
    });
    ticks.set(conversation_id, ofChat);
  }

  function listener(members: MemberRow[]) {
    const others = members.filter(({ conversation_id, user_id }) => conversation_id && user_id && user_id !== uid);
    if (isOver || !others.length) return;
    for (const member of others) note(member);
    let needsReload = false;
    update((before) => {
      let rows = before;
      for (const member of others) {
        const change = applyOtherMember(rows, member, uid, ticks.get(member.conversation_id)!);
        rows = change.rows;
        needsReload ||= change.refresh;
      }
      return { rows, refresh: false };
    });
    if (needsReload) reloadSoon();
  }

  function reloadSoon() {
    const wait = Math.max(0, reloadedAt + RELOAD_EVERY_MS - Date.now());
    reloading ??= setTimeout(() => {
      reloading = undefined;
      reloadedAt = Date.now();
      reload();
    }, wait);
  }

  async function readMarks(isLast: boolean) {
    const chats = watched.filter((conv) => behind.has(conv));
    if (!chats.length) return;
    const { data } = await supabase
      .from('conversation_members')
      .select(COLUMNS)
      .in('conversation_id', chats)
      .neq('user_id', uid);
    if (!data) return;
    if (isLast) for (const conv of chats) behind.delete(conv);
    listener(data);
  }

  function open(chats: string[]) {
    previous?.close();
    previous = channel;
    for (const conv of chats) if (!channel || !watched.includes(conv)) behind.add(conv);
    watched = chats;
    const own = openChannel(`ticks-${uid}`, {
      rows: [
        {
          table: 'conversation_members',
          event: 'UPDATE',
          filter: `conversation_id=in.(${chats})`,
          select: COLUMNS.split(','),
          onRow: (member) => listener([member as MemberRow]),
        },
      ],
      onJoined(again) {
        if (again) behind = new Set(chats);
        readMarks(false);
      },
      onRowsFlow() {
        readMarks(true);
        if (own !== channel) return;
        previous?.close();
        previous = undefined;
      },
    });
    channel = own;
  }

  function close() {
    channel?.close();
    previous?.close();
    channel = undefined;
    previous = undefined;
    watched = [];
  }

  function follow(wait: number) {
    // The channel is not made anew only to leave one out.
    const chats = waiting.filter((conv) => !toldOf.get().has(conv) || watched.includes(conv));
    if (`${chats}` === wanted) return;
    wanted = `${chats}`;
    clearTimeout(opening);
    if (chats.length) opening = setTimeout(open, wait, chats);
    else close();
  }

  // A chat that was left is watched at once: nobody else hears of it any more.
  const stops = [toldOf.subscribe(() => follow(0)), marks.add(listener)];

  return {
    reloadSoon,
    rowsChanged(rows: readonly ChatListRow[]) {
      waiting = waitingForTicks(rows, uid);
      follow(OPEN_AFTER_MS);
    },
    stop() {
      isOver = true;
      for (const stop of stops) stop();
      clearTimeout(opening);
      clearTimeout(reloading);
      close();
    },
  };
}
