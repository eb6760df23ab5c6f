/** Where features add views for their kinds of message, each from its own `register.ts`. Imports types only. */
import type { ReactNode } from 'react';
import { createSlots } from '@/foundation/stores/slots';
import type { LiveLocationRow, Message, MessageKind, PayMark, PollVote, Reaction } from '@/messaging/types';

/** All that a bubble is given. Callbacks get the message, so that one function serves every row. */
export interface BubbleProps {
  message: Message;
  mine: boolean;
  myId?: string;
  read?: boolean;
  delivered?: boolean;
  /** The message directly above is from the same person. */
  joined?: boolean;
  /** Shown above the first message of a person in a group. */
  senderName?: string;
  quoted?: Message | null;
  quotedName?: string;
  reactions?: readonly Reaction[];
  starred?: boolean;
  reminder?: boolean;
  /** Messages are being chosen; this one is among them. */
  selecting?: boolean;
  checked?: boolean;
  /** The screen points at this message. */
  selected?: boolean;
  highlight?: string;
  mentionNames?: readonly string[];
  /** One that the user asked for, and one that came by itself. */
  translation?: string;
  autoTranslation?: string;
  votes?: readonly PollVote[];
  canVote?: boolean;
  nameOf?: (userId: string) => string;
  live?: LiveLocationRow;
  payMarks?: readonly PayMark[];
  payNames?: readonly string[];
  /** A view-once medium was seen. */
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
  /** "bare" stands on no bubble; "photo" fills it, with the body as the caption. */
  frame?: 'bare' | 'photo';
  /** The body is a caption below it; the caption of a photo needs no mention. */
  captioned?: true;
  /** The view leaves room for the time at the end of its last line. */
  timeInside?: true;
  /** `onLongPress` opens the message menu. It stays the same between drawings, as memoised views need. */
  draw: (bubble: BubbleProps, onLongPress: () => void) => ReactNode;
}

/**
 * Round videos and view-once media have views of their own, and so has the card below a text that links to a pack of
 * stickers (null for other texts).
 */
export type ViewKey = Exclude<MessageKind, 'text' | 'deleted' | 'system' | 'call'> | 'round' | 'viewOnce' | 'packLink';

/** A kind without a view shows its one-line preview in a plain bubble. */
export const kindViews = createSlots<KindView, ViewKey>();
