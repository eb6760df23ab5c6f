/** What the composer hands over to be sent. Flags are true or absent. */
import type { MediaItem } from '@/media/pick';
import type { EventBody, PayBody, PollBody } from '@/messages/contents';
import type { LinkPreview } from '@/messaging/linkPreview';

export interface TextPayload {
  kind: 'text';
  body: string;
  /** User ids, nobody twice. */
  mentions: string[];
  silent?: true;
  urgent?: true;
  /** May not be forwarded. */
  nf?: true;
  /** The card of its link, when there is one already; without it one is looked for on the way. */
  link?: LinkPreview;
  /** It goes without one. */
  noPreview?: true;
}

export interface MediaPayload {
  kind: 'media';
  items: readonly MediaItem[];
  /** One for each item. */
  captions?: readonly string[];
  hd?: boolean;
  /** Each may be opened once. */
  once?: boolean;
}

/** A new kind joins with a type here and its content in `contentOf`. */
export type ComposerPayload =
  | TextPayload
  | MediaPayload
  | { kind: 'voice'; uri: string; ms: number; wave: string }
  | { kind: 'sticker'; id: string }
  | { kind: 'stickerFile'; uri: string; animated?: boolean; mime?: string; pack?: string }
  | { kind: 'contact'; name: string; phone: string }
  /** Where the user is; with `liveSecs` it is followed for so long. */
  | { kind: 'location'; liveSecs?: number }
  | { kind: 'poll'; poll: PollBody }
  | { kind: 'event'; event: EventBody }
  | { kind: 'pay'; pay: PayBody };

export interface ScheduleRequest extends Pick<TextPayload, 'body' | 'mentions'> {
  at: Date;
}
