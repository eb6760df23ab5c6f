/** Slots where features add views for their kinds of message, each from its own `register.ts`. Imports types only. */
import type { ReactNode } from 'react';
import { createSlots } from '@/foundation/stores/slots';
import type { LiveLocationRow, Message, MessageKind, PayMark, PollVote, Reaction } from '@/messaging/types';

/** The props of a bubble. Callbacks receive the message, so that one function serves every row. */
export interface BubbleProps {
  message: Message;
  mine: boolean;
  myId?: string;
  read?: boolean;
  delivered?: boolean;
  /** Whether the message directly above is from the same person. */
  joined?: boolean;
  /** Set on the first of several messages by the same person in a group. */
  senderName?: string;
  quoted?: Message | null;
  quotedName?: string;
  reactions?: readonly Reaction[];
  starred?: boolean;
  reminder?: boolean;
  /** Whether selection mode is on, and whether this message is selected. */
  selecting?: boolean;
  checked?: boolean;
  /** Highlights the message: the user jumped to it or opened its menu. */
  selected?: boolean;
  highlight?: string;
  /** The user has not written in this chat yet. */
  isFromStranger?: boolean;
  /** The message is not encrypted, although the others in its chat are. */
  isExposed?: boolean;
  mentionNames?: readonly string[];
  /** `translation` was requested by the user; `autoTranslation` was made automatically. */
  translation?: string;
  autoTranslation?: string;
  votes?: readonly PollVote[];
  /** Whether the user may vote in a poll, or answer and join a planned call. */
  canVote?: boolean;
  nameOf?: (userId: string) => string;
  live?: LiveLocationRow;
  /** False once the sender has deleted their account. */
  hasAccount?: boolean;
  payMarks?: readonly PayMark[];
  payNames?: readonly string[];
  /** Whether a view-once photo or video was already opened. */
  opened?: boolean;

  onLongPress: (message: Message) => void;
  onPress?: (message: Message) => void;
  onRetry?: (message: Message) => void;
  onResume?: (message: Message) => void;
  onQuotePress?: (messageId: string) => void;
  onReactionsPress?: (message: Message) => void;
  onSwipeReply?: (message: Message) => void;
  onVoted?: (message: Message, options: number[]) => void;
  onMarkPaid?: (message: Message) => void;
  onViewOnceOpened?: (message: Message) => void;
}

export interface KindView {
  /** "bare" views have no bubble around them; "photo" views fill the bubble and show the body as a caption. */
  frame?: 'bare' | 'photo';
  /** Shows the body as a caption below the view. "photo" views always do. */
  captioned?: true;
  /** The view leaves room for the time at the end of its last line. */
  timeInside?: true;
  /** `onLongPress` opens the message menu. It keeps its identity, so that memoised views don't rerender. */
  draw: (bubble: BubbleProps, onLongPress: () => void) => ReactNode;
}

/**
 * Round videos and view-once media have views of their own. "packLink" is the card below a text that links to a sticker
 * pack, and null for other texts.
 */
export type ViewKey = Exclude<MessageKind, 'text' | 'deleted' | 'system' | 'call'> | 'round' | 'viewOnce' | 'packLink';

/** A kind without a view shows its one-line preview in a plain bubble. */
export const kindViews = createSlots<KindView, ViewKey>();
