/**
 * What the parts of the screen know about an open chat. `Composer`, `MessageMenu` and `ChatSheets` receive all of it.
 * What the user opens, replies to or selects is in `state`, where each part reads and changes only what it needs.
 */

import type { PrivateReplyQuote } from '@/bubbles/contents';
import { createStore, type Store } from '@/foundation/stores/store';
import type { Dictionary } from '@/i18n/en';
import type { Lang } from '@/i18n/languages';
import type { PersonInfo } from '@/messaging/chatService';
import type { ChatRoom } from '@/messaging/room/chatRoom';
import type { ChatMember, IsoTime, Message, MessageInfo, ScheduledMessage, SearchHit } from '@/messaging/types';

/** Lives as long as the screen. Resetting a field to its value in `NOTHING_HELD` closes what the field has opened. */
export interface ChatState {
  /** The message that the next one replies to. */
  replyTarget: Message | null;
  /** The group message that the next text answers in private. A `replyTarget` takes precedence. */
  privateQuote: PrivateReplyQuote | null;
  editingMessage: Message | null;
  /** The message whose menu is open, and since when, in ms. The entries check the message's age at that time. */
  menuMessage: Message | null;
  menuTime: number;
  /** In the order in which they were selected. Selection mode is on while there is at least one. */
  selectedIds: readonly string[];

  reactionPickerMessage: Message | null;
  reactionsSheetMessage: Message | null;
  selectTextMessage: Message | null;
  remindSheetMessage: Message | null;
  pinSheetMessage: Message | null;
  /** `rows` is null while loading. */
  messageInfo: { m: Message; rows: readonly MessageInfo[] | null; failed?: boolean } | null;

  chatOptionsOpen: boolean;
  muteSheetOpen: boolean;
  disappearingSheetOpen: boolean;
  receiptsSheetOpen: boolean;
  advancedPrivacySheetOpen: boolean;
  scheduledSheetOpen: boolean;
  scheduledItem: ScheduledMessage | null;
  /** The scheduled texts of this chat. */
  scheduledRows: readonly ScheduledMessage[];

  searching: boolean;
  searchText: string;
  /** Null if there are no results to show. */
  searchHits: readonly SearchHit[] | null;
  /** Index of the result to which the list has jumped; null while all results are listed. */
  hitShown: number | null;
  /** Id of the message to which the list has just jumped. */
  highlightedMessage: string | null;
  /** View-once media from others that the user opened on this screen. */
  openedViewOnceIds: ReadonlySet<string>;
}

export const NO_SEARCH = { searching: false, searchText: '', searchHits: null, hitShown: null } as const;

export const NOTHING_HELD: ChatState = {
  replyTarget: null,
  privateQuote: null,
  editingMessage: null,
  menuMessage: null,
  menuTime: 0,
  selectedIds: [],
  reactionPickerMessage: null,
  reactionsSheetMessage: null,
  selectTextMessage: null,
  remindSheetMessage: null,
  pinSheetMessage: null,
  messageInfo: null,
  chatOptionsOpen: false,
  muteSheetOpen: false,
  disappearingSheetOpen: false,
  receiptsSheetOpen: false,
  advancedPrivacySheetOpen: false,
  scheduledSheetOpen: false,
  scheduledItem: null,
  scheduledRows: [],
  ...NO_SEARCH,
  highlightedMessage: null,
  openedViewOnceIds: new Set(),
};

export const createChatState = (held: Partial<ChatState> = {}): Store<ChatState> =>
  createStore({ ...NOTHING_HELD, ...held });

/** A message to scroll to. The time is needed to find a message that isn't loaded yet. */
export interface JumpTarget {
  id: string;
  created_at?: IsoTime;
}

/** These functions keep their identity while the screen is open, and read the current state when they are called. */
export interface ChatActions {
  /** Changes these fields of the state and keeps the others. */
  hold(values: Partial<ChatState>): void;
  jumpTo(target: JumpTarget): void;
  /** Scrolls to the newest message if the list is anywhere else. */
  showNewest(): void;
  toggleSelect(message: Message): void;
  call(video: boolean): void;
  /** Null unmutes the chat. */
  setMute(until: IsoTime | null): Promise<void>;
  /** 0 turns disappearing messages off. */
  changeDisappearing(secs: number): Promise<void>;
  doPin(message: Message, secs: number): Promise<void>;
  doUnpin(message: Message): Promise<void>;
  showInfo(message: Message): void;
  /** Reloads `scheduledRows`. */
  reloadScheduled(): Promise<void>;
}

/**
 * The whole state of an open chat. It is a new object after each change, and every event in the chat changes something.
 */
export interface OpenChat extends ChatActions {
  conv: string;
  myId: string;
  t: Dictionary;
  lang: Lang;
  /** Read it with `state.use(({ replyTarget }) => replyTarget)`, so that changes of other fields cause no rerender. */
  state: Store<ChatState>;
  room: ChatRoom;

  /** The title in the header. */
  title: string;
  /** Whether this is the user's chat with themselves. */
  isNotes: boolean;
  isAdmin: boolean;
  members: readonly ChatMember[];
  /** The other person in a direct chat. */
  partner: ChatMember | null;
  partnerInfo: PersonInfo | null;
  setPartnerInfo(next: (held: PersonInfo | null) => PersonInfo | null): void;
  /** Gives "You" for the user and "" for anyone who is not a member. A new function after a name has changed. */
  nameOf(userId: string): string;
  /** Also knows people who wrote in the chat and have left the group or deleted their account. */
  senderName(userId: string): string;
  /** False for a sender who has deleted their account. */
  hasAccount(userId: string): boolean;
  /** Newest first; null until there are any. */
  messages: readonly Message[] | null;
  /** All of `messages`, and the messages that they reply to. */
  messagesById: ReadonlyMap<string, Message>;
}

/** The props of `Composer`, `MessageMenu` and `ChatSheets`. */
export interface ChatPartProps {
  chat: OpenChat;
}
