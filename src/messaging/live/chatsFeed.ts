/**
 * The live feed for all chats of an account. The chat list and an open chat share one channel, so that no row is
 * transferred twice.
 */
import { createListeners, type Listeners } from '@/foundation/stores/listeners';
import { completeRow, loadRowsByIds } from '../messageService';
import type { ChatSignal, Message, OwnChange } from '../types';
import { type LiveChannel, openChannel } from './liveChannel';
import type { ChangedChat, ChangedMember } from './memberChanges';

/**
 * Columns to receive of the user's own messages. This device has the others already, and in a group the encrypted body
 * is long.
 */
const OF_OWN = ['id', 'conversation_id', 'sender_id', 'created_at', 'kind', 'meta', 'expires_at'];

/** The signals that concern only this user. */
const OF_OWN_DEVICES = [
  'left',
  'choices',
  'hidden',
  'star',
  'unstar',
  'planned',
  'blocks',
  'profile',
  'tontines',
  'audience',
];

interface ChatsListener {
  onMessage(message: Message, isNew: boolean): void;
  /** The user's own member row of a chat, or its changed columns. `gone`: the user is no longer a member. */
  onMyself(member: ChangedMember, gone: boolean): void;
  onChat(chat: ChangedChat): void;
  /** The channel has connected. `again`: after an interruption, in which events were lost. */
  onJoined(again: boolean): void;
  /** All changes are delivered from now on. Those since `onJoined` may have been missed. */
  onRowsFlow(): void;
}

type OwnSignal = Pick<ChatSignal, 'conversation_id' | 'user_id' | 'message_id'>;
const ownListeners = createListeners<[what: OwnChange, signal: OwnSignal]>();
/** Called when the user has changed something for themselves, on this or another device. */
export const onOwnChange = ownListeners.add;

const groupListeners = createListeners<[conv: string]>();
/** Called when the members or settings of a group, or the user's own settings for it, have changed. */
export const onGroupChange = groupListeners.add;

const resumeListeners = createListeners();
/** Called when changes are delivered again after an interruption, in which some may have been missed. */
export const onFeedResumed = resumeListeners.add;

/** Number of received messages that are kept, so that notifications and opened chats needn't load them again. */
const MOST_RECEIVED = 200;

interface Feed {
  channel: LiveChannel;
  received: Map<string, Message>;
  listeners: Listeners<[emit: (listener: ChatsListener) => void]>;
  count: number;
}

const feeds = new Map<string, Feed>();

function open(uid: string): Feed {
  const listeners: Feed['listeners'] = createListeners();
  /** Ids of the user's messages from other devices that are being loaded. */
  const fetching = new Set<string>();
  let wasInterrupted = false;

  const received: Feed['received'] = new Map();

  function emit(message: Message, isNew: boolean) {
    const { id } = message;
    // An update may lack long columns that it didn't change.
    if (isNew || received.has(id)) received.set(id, { ...received.get(id), ...message });
    if (received.size > MOST_RECEIVED) received.delete(received.keys().next().value!);
    listeners.emit((listener) => listener.onMessage(message, isNew));
    if (isNew && message.kind === 'system') groupListeners.emit(message.conversation_id);
  }

  async function onOwn(message: Message) {
    const row = 'body' in message ? message : completeRow(message);
    if (row) return emit(row, true);
    // The message was sent from another device, so its other columns must be loaded.
    const { id } = message;
    fetching.add(id);
    const found = await loadRowsByIds([id]).catch(() => null);
    // An update delivered the whole row meanwhile.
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
      // System messages about the user's own actions. The backend writes them, so this device needs all columns.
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
        filter: `user_id=eq.${uid},what=in.(${OF_OWN_DEVICES})`,
        onRow(row) {
          const { what, choices, ...signal } = row as ChatSignal;
          const { conversation_id, user_id } = signal;
          switch (what) {
            case 'member':
            case 'reaction':
            case 'vote':
            case 'pin':
            case 'paid':
              return;
            case 'left':
            case 'choices':
              listeners.emit((listener) =>
                listener.onMyself({ ...choices, conversation_id, user_id }, what === 'left'),
              );
              groupListeners.emit(conversation_id);
              return;
            default:
              ownListeners.emit(what, signal);
          }
        },
      },
      {
        table: 'chat_signals',
        event: 'INSERT',
        filter: 'what=eq.member',
        onRow: (row) => groupListeners.emit((row as ChatSignal).conversation_id),
      },
      {
        table: 'conversations',
        event: 'UPDATE',
        onRow(row) {
          const chat = row as ChangedChat;
          listeners.emit((listener) => listener.onChat(chat));
          groupListeners.emit(chat.id);
        },
      },
    ],
    onJoined(again) {
      wasInterrupted = again;
      listeners.emit((listener) => listener.onJoined(again));
    },
    onRowsFlow() {
      listeners.emit((listener) => listener.onRowsFlow());
      if (wasInterrupted) resumeListeners.emit();
    },
  });
  return { channel, listeners, received, count: 0 };
}

/** The last messages of a chat that the live feed has delivered, still encrypted, the oldest first. */
export const receivedMessages = (uid: string, conv: string): Message[] =>
  [...(feeds.get(uid)?.received.values() ?? [])].filter((message) => message.conversation_id === conv);

/** Adds a listener. `isFlowing` tells whether all changes are being delivered. */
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
