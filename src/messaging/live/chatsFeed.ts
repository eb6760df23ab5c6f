/**
 * What the live feed tells of all chats of one account: on one channel, whoever listens, so that no row crosses the network
 * twice. The chat list listens always, an open chat beside it.
 */
import { createListeners, type Listeners } from '@/foundation/stores/listeners';
import { loadRowsByIds, wholeRow } from '../messageService';
import type { ChatSignal, Message } from '../types';
import { type LiveChannel, openChannel } from './liveChannel';
import type { ChangedChat, ChangedMember } from './memberChanges';

/** Columns of the user's own messages that the backend fills. The rest is on this device, and in a group the body is long. */
const OF_OWN = ['id', 'conversation_id', 'sender_id', 'created_at', 'kind', 'meta', 'expires_at'];

interface ChatsListener {
  onMessage(message: Message, isNew: boolean): void;
  /** The user's own row in a chat, or what changed of it. `gone`: is no longer in it. */
  onMyself(member: ChangedMember, gone: boolean): void;
  onChat(chat: ChangedChat): void;
  /** Joined. `again`: after a break in which events got lost. */
  onJoined(again: boolean): void;
  /** From now on nothing is missed; since joining there may have been something. */
  onRowsFlow(): void;
}

interface Feed {
  channel: LiveChannel;
  listeners: Listeners<[emit: (listener: ChatsListener) => void]>;
  count: number;
}

const feeds = new Map<string, Feed>();

function open(uid: string): Feed {
  const listeners: Feed['listeners'] = createListeners();
  /** By id. */
  const fetching = new Set<string>();

  const emit = (message: Message, isNew: boolean) => listeners.emit((listener) => listener.onMessage(message, isNew));

  async function onOwn(message: Message) {
    const row = 'body' in message ? message : wholeRow(message);
    if (row) return emit(row, true);
    // Sent on another device.
    const { id } = message;
    fetching.add(id);
    const found = await loadRowsByIds([id]).catch(() => null);
    // Its change was told meanwhile, and with it the whole row.
    if (!fetching.delete(id)) return;
    if (found?.[0]) emit(found[0], true);
    else if (!found) listeners.emit((listener) => listener.onRowsFlow());
  }

  const channel = openChannel(`chats-${uid}`, {
    rows: [
      {
        table: 'messages',
        event: 'INSERT',
        filter: `sender_id=neq.${uid}`,
        onRow: (row) => emit(row as Message, true),
      },
      {
        table: 'messages',
        event: 'INSERT',
        filter: `sender_id=eq.${uid},kind=neq.system`,
        select: OF_OWN,
        onRow: (row) => onOwn(row as Message),
      },
      // Written by the backend, about what the user did.
      {
        table: 'messages',
        event: 'INSERT',
        filter: `sender_id=eq.${uid},kind=eq.system`,
        onRow: (row) => emit(row as Message, true),
      },
      {
        table: 'messages',
        event: 'UPDATE',
        onRow: (row) => emit(row as Message, fetching.delete((row as Message).id)),
      },
      {
        table: 'conversation_members',
        event: '*',
        filter: `user_id=eq.${uid}`,
        onRow: (row) => listeners.emit((listener) => listener.onMyself(row as ChangedMember, false)),
      },
      {
        table: 'chat_signals',
        event: 'INSERT',
        filter: `user_id=eq.${uid},what=in.(left,choices)`,
        onRow(row) {
          const { what, choices, conversation_id, user_id } = row as ChatSignal;
          const member = { ...choices, conversation_id, user_id };
          listeners.emit((listener) => listener.onMyself(member, what === 'left'));
        },
      },
      {
        table: 'conversations',
        event: 'UPDATE',
        onRow: (row) => listeners.emit((listener) => listener.onChat(row as ChangedChat)),
      },
    ],
    onJoined: (again) => listeners.emit((listener) => listener.onJoined(again)),
    onRowsFlow: () => listeners.emit((listener) => listener.onRowsFlow()),
  });
  return { channel, listeners, count: 0 };
}

/** Returns the way to stop, and whether nothing is missed now. */
export function followChats(uid: string, listener: ChatsListener): { stop(): void; isFlowing(): boolean } {
  const feed = feeds.get(uid) ?? open(uid);
  feeds.set(uid, feed);
  feed.count += 1;
  const stopListening = feed.listeners.add((emit) => emit(listener));
  let isOver = false;
  return {
    isFlowing: feed.channel.isFlowing,
    stop() {
      if (isOver) return;
      isOver = true;
      stopListening();
      feed.count -= 1;
      if (feed.count) return;
      feeds.delete(uid);
      feed.channel.close();
    },
  };
}
