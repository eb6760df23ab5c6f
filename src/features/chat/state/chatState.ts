/**
 * What an open chat is to the pieces of its screen. `Composer`, `MessageMenu` and `ChatSheets` are given it whole; what they
 * open, answer or choose stands in its `state`, where each of them reads and changes what it needs.
 */
import { createStore, type Store } from '@/foundation/stores/store';
import type { Dictionary } from '@/i18n/en';
import type { Lang } from '@/i18n/languages';
import type { PrivateReplyQuote } from '@/messages/contents';
import type { PersonInfo } from '@/messaging/chatService';
import type { ChatRoom } from '@/messaging/room/chatRoom';
import type { ChatMember, IsoTime, Message, MessageInfo, ScheduledMessage, SearchHit } from '@/messaging/types';

/** Held as long as the screen lives. Whatever is open closes by going back to the value of `NOTHING_HELD`. */
export interface ChatState {
  /** What the next message answers. */
  replyTarget: Message | null;
  /** The group message that the next text answers in private, unless it is a reply. */
  privateQuote: PrivateReplyQuote | null;
  editingMessage: Message | null;
  /** Whose menu is open, and since when, in ms: its entries judge ages by that moment. */
  menuMessage: Message | null;
  menuTime: number;
  /** In the order in which they were chosen. Messages are being chosen while there is one. */
  selectedIds: readonly string[];

  reactionPickerMessage: Message | null;
  reactionsSheetMessage: Message | null;
  selectTextMessage: Message | null;
  remindSheetMessage: Message | null;
  pinSheetMessage: Message | null;
  /** `rows` is null while they are loaded. */
  messageInfo: { m: Message; rows: readonly MessageInfo[] | null } | null;

  chatOptionsOpen: boolean;
  muteSheetOpen: boolean;
  disappearingSheetOpen: boolean;
  receiptsSheetOpen: boolean;
  advancedPrivacySheetOpen: boolean;
  scheduledSheetOpen: boolean;
  scheduledItem: ScheduledMessage | null;
  /** Texts of this chat that wait for their time. */
  scheduledRows: readonly ScheduledMessage[];

  searching: boolean;
  searchText: string;
  /** Null when none are to be shown. */
  searchHits: readonly SearchHit[] | null;
  /** Which of them the list went to; null while all are shown to choose from. */
  hitShown: number | null;
  /** The message to which the list has just jumped. */
  highlightedMessage: string | null;
  /** View-once media of others that were seen on this screen. */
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

/** A message to scroll to; its time finds one that lies before what is loaded. */
export interface JumpTarget {
  id: string;
  created_at?: IsoTime;
}

/** They stay the very same functions as long as the screen lives, and read what holds when they are called. */
export interface ChatActions {
  /** Changes these held values; the others stay. */
  hold(values: Partial<ChatState>): void;
  jumpTo(target: JumpTarget): void;
  /** Scrolls to the newest message, when the list is anywhere else. */
  showNewest(): void;
  toggleSelect(message: Message): void;
  call(video: boolean): void;
  /** Null ends it. */
  setMute(until: IsoTime | null): Promise<void>;
  /** 0 is off. */
  changeDisappearing(secs: number): Promise<void>;
  doPin(message: Message, secs: number): Promise<void>;
  doUnpin(message: Message): Promise<void>;
  showInfo(message: Message): void;
  /** Reads `scheduledRows` again. */
  reloadScheduled(): Promise<void>;
}

/** The whole state of an open chat. It is a new object after each change, and every event in the chat changes something. */
export interface OpenChat extends ChatActions {
  conv: string;
  myId: string;
  t: Dictionary;
  lang: Lang;
  /** Read it with `state.use(({ replyTarget }) => replyTarget)`: the others' changes then draw nothing anew. */
  state: Store<ChatState>;
  room: ChatRoom;

  /** As the header shows it. */
  title: string;
  /** The group in which the user writes to themselves. */
  isNotes: boolean;
  isAdmin: boolean;
  members: readonly ChatMember[];
  /** The other person of a chat that is no group. */
  partner: ChatMember | null;
  partnerInfo: PersonInfo | null;
  setPartnerInfo(next: (held: PersonInfo | null) => PersonInfo | null): void;
  /** "You" for the user, "" for somebody who is no member. Another function when a name changed. */
  nameOf(userId: string): string;
  /** The same for whoever wrote in the chat, also when they have left the group or deleted their account. */
  senderName(userId: string): string;
  /** Newest first; null until there are any. */
  messages: readonly Message[] | null;
  /** Those, and the ones that they answer. */
  messagesById: ReadonlyMap<string, Message>;
}

/** What `Composer`, `MessageMenu` and `ChatSheets` are given. */
export interface ChatPartProps {
  chat: OpenChat;
}
