/**
 * Which view draws which kind of message. A kind without one shows its one-line preview in a plain bubble, so a new kind
 * joins with its own file and a line in this table; features above this folder add theirs with `addKindViews`.
 */
import type { ReactNode } from 'react';
import type { LiveLocationRow, Message, MessageKind, PayMark, PollVote, Reaction } from '@/messaging/types';
import { ContactBubble } from './ContactBubble';
import { FileBubble } from './files/FileBubble';
import { ImageBubble } from './media/ImageBubble';
import { VideoBubble } from './media/VideoBubble';
import { OfficialBubble } from './OfficialBubble';
import { VoiceBubble } from './voice/VoiceBubble';

/** All that a bubble is given. Callbacks get the message, so that one function serves every row. */
export interface BubbleProps {
  message: Message;
  mine: boolean;
  myId?: string;
  read?: boolean;
  delivered?: boolean;
  /** Another message of the same person stands right above. */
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
  onPayInApp?: (message: Message) => void;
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

const views: { [Key in ViewKey]?: KindView } = {
  official: {
    frame: 'bare',
    draw: ({ message }, onLongPress) => <OfficialBubble body={message.body} onLongPress={onLongPress} />,
  },
  image: {
    frame: 'photo',
    draw: ({ message, mine }, onLongPress) => <ImageBubble {...{ message, mine, onLongPress }} />,
  },
  video: {
    frame: 'photo',
    draw: ({ message, mine }, onLongPress) => <VideoBubble {...{ message, mine, onLongPress }} />,
  },
  file: {
    captioned: true,
    timeInside: true,
    draw: ({ message, mine }, onLongPress) => <FileBubble {...{ message, mine, onLongPress }} />,
  },
  contact: {
    timeInside: true,
    draw: ({ message, mine, myId }, onLongPress) => <ContactBubble {...{ message, mine, myId, onLongPress }} />,
  },
  voice: { timeInside: true, draw: ({ message, mine }) => <VoiceBubble message={message} mine={mine} /> },
};

export function addKindViews(more: typeof views): void {
  Object.assign(views, more);
}

export function viewOf({ kind, view_once, meta }: Message): KindView | undefined {
  const medium = kind === 'image' || kind === 'video';
  const key = medium && view_once ? 'viewOnce' : kind === 'video' && meta?.round ? 'round' : kind;
  return Object.hasOwn(views, key) ? views[key as ViewKey] : undefined;
}

export const packLinkCard: KindView['draw'] = (bubble, onLongPress) =>
  views.packLink?.draw(bubble, onLongPress) ?? null;
