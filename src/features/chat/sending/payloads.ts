/** What the composer hands over to be sent. Flags are true or absent. */

import type { EventBody, PayBody, PollBody } from '@/bubbles/contents';
import type { MediaItem } from '@/media/pick';
import type { LinkPreview } from '@/messaging/linkPreview';

export interface TextPayload {
  kind: 'text';
  body: string;
  /** Ids of the mentioned users, without duplicates. */
  mentions: string[];
  silent?: true;
  urgent?: true;
  /** The message can't be forwarded. */
  nf?: true;
  /** The preview of a link in the text, if there is one already. Otherwise it is created while sending. */
  link?: LinkPreview;
  /** Sends the text without a link preview. */
  noPreview?: true;
}

export interface MediaPayload {
  kind: 'media';
  items: readonly MediaItem[];
  /** One for each item. */
  captions?: readonly string[];
  hd?: boolean;
  /** Each photo or video can be opened only once. */
  once?: boolean;
}

/** To add a kind, add its type here and its content in `contentOf`. */
export type ComposerPayload =
  | TextPayload
  | MediaPayload
  | { kind: 'voice'; uri: string; ms: number; wave: string }
  | { kind: 'sticker'; id: string }
  | { kind: 'stickerFile'; uri: string; animated?: boolean; mime?: string; pack?: string }
  | { kind: 'contact'; name: string; phone: string }
  /** The user's position. With `liveSecs` it is updated for that long. */
  | { kind: 'location'; liveSecs?: number }
  | { kind: 'poll'; poll: PollBody }
  | { kind: 'event'; event: EventBody }
  | { kind: 'pay'; pay: PayBody };

export interface ScheduleRequest extends Pick<TextPayload, 'body' | 'mentions'> {
  at: Date;
}
