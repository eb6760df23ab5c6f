/** The records of chats and messages, named as in the database; `OutboxJob` is kept on the device alone. */
import type { UploadPlan } from '@/media/upload';
import type { LinkPreview } from './linkPreview';

/** Times are ISO 8601 texts as the backend gives them; `ms` reads them. */
export type IsoTime = string;

export type MessageKind =
  | 'text'
  | 'image'
  | 'video'
  | 'voice'
  | 'file'
  | 'contact'
  | 'sticker'
  | 'location'
  | 'poll'
  | 'event'
  | 'pay'
  | 'money'
  | 'order'
  | 'official'
  | 'system'
  | 'call'
  | 'deleted';

/** Flags are true or absent, and keys that nobody here names stay as they came: newer versions may have more. */
export interface MessageMeta {
  /** Only on a row that is still locked. */
  e2e?: 1;
  /** Arrives without sound. */
  silent?: boolean;
  /** Rings even where the receiver muted the chat. */
  urgent?: boolean;
  /** May not be forwarded. */
  nf?: boolean;
  /** How many times the content has been forwarded. */
  fwd?: number;
  /** Written by the backend: a shop's automatic reply, or a notice about an order. */
  auto?: boolean | 'order';
  /** The group message that this text answers privately: sender, group and text. */
  pq?: { n: string; g?: string; t: string };
  link?: LinkPreview;
  /** The text waited for a preview once already; never sent. */
  noPreview?: boolean;
  gif?: boolean;
  hd?: boolean;
  round?: boolean;
  album?: string;
  /** Key of the locked file at `media_path`. */
  fk?: string;
  /** In how many parts that file is stored, when in more than one. */
  parts?: number;
  /** Object path of a video's thumbnail, and the key of that file when it is locked. */
  thumb?: string;
  tk?: string;
  name?: string;
  mime?: string;
  size?: number;
  /** One digit for the height of each bar. */
  wave?: string;
  contact?: { name: string; phone: string };
  sticker?: { animated: boolean; pack?: string };
  /** A live location share: the key of its positions, and its end in ms by the sender's clock. */
  live?: { key: string; until: number };
  /** Somebody else than its author deleted it. */
  byAdmin?: true;
  [key: string]: unknown;
}

/** One row of the table `messages`, with what only this device knows of it. */
export interface Message {
  id: string;
  conversation_id: string;
  /** Empty on a message that waits for its sender to be known. */
  sender_id: string;
  /** A text, a caption, or the JSON of a special kind; a locked envelope when it could not be opened yet. */
  body: string;
  /** The device's time until the backend has given its own. */
  created_at: IsoTime;
  kind: MessageKind;
  media_path?: string | null;
  duration_ms?: number | null;
  width?: number | null;
  height?: number | null;
  reply_to?: string | null;
  forwarded?: boolean;
  edited_at?: IsoTime | null;
  deleted_at?: IsoTime | null;
  meta?: MessageMeta;
  /** User ids. */
  mentions?: string[];
  view_once?: boolean;
  expires_at?: IsoTime | null;
  /** Who kept a disappearing message in the chat. */
  kept_by?: string | null;

  /** On its way out, or given up; a message with neither is settled. */
  pending?: boolean;
  failed?: boolean;
  /** Part of the upload that is done, 0 to 1. */
  progress?: number;
  waitWifi?: boolean;
  paused?: boolean;
  /** Files on this device that stand for the medium and its thumbnail until they are uploaded. */
  localUri?: string;
  localThumb?: string;
  /** Set on messages that travel locked: whether this device could open them. */
  e2e?: 'ok' | 'fail';
  /** The locked body of one that did not open, for another try. */
  envelope?: string;
}

/** What the outbox hands over to be stored; the backend itself sets the sender and the times. */
export type OutgoingMessage = Pick<
  Message,
  | 'id'
  | 'conversation_id'
  | 'body'
  | 'kind'
  | 'media_path'
  | 'duration_ms'
  | 'width'
  | 'height'
  | 'reply_to'
  | 'forwarded'
  | 'meta'
  | 'mentions'
  | 'view_once'
>;

export interface ScheduledMessage {
  id: string;
  conversation_id: string;
  send_at: IsoTime;
  body: string;
  meta?: MessageMeta;
  e2e?: 'ok' | 'fail';
  /** Why the backend could not send it at its time. It waits for its writer then. */
  refused?: string | null;
}

export interface SearchHit {
  id: string;
  conversation_id: string;
  created_at: IsoTime;
  sender_id: string;
  body: string;
  /** Null for what only this device could find. */
  sender_name: string | null;
  chat_title: string | null;
  is_group: boolean;
}

// What hangs on messages: one row per message and person.
export interface Reaction {
  message_id: string;
  user_id: string;
  emoji: string;
}

export interface PollVote {
  message_id: string;
  user_id: string;
  /** Places of the chosen options. */
  options: number[];
}

export interface PayMark {
  message_id: string;
  paid_by: string;
  paid_at: IsoTime;
  reference: string;
}

export interface LiveLocationRow {
  message_id: string;
  user_id: string;
  /** The newest position, locked with the key in the message's meta; null before the first one and after a deletion. */
  enc: string | null;
  updated_at: IsoTime;
  until: IsoTime;
  stopped: boolean;
}

export interface ViewOnceOpen {
  message_id: string;
  user_id: string;
  opened_at: IsoTime;
}

export interface MessagePin {
  message_id: string;
  conversation_id: string;
  pinned_at: IsoTime;
  until: IsoTime | null;
}

export interface MessageStar {
  message_id: string;
  conversation_id: string;
  created_at: IsoTime;
}

/** How far one member is with one message. */
export interface MessageInfo {
  user_id: string;
  read: boolean;
  read_at: IsoTime | null;
  delivered: boolean;
  delivered_at: IsoTime | null;
}

export type ChatKind = 'direct' | 'group' | 'business' | 'official';

/** One chat of the list, as the backend gives it, with what the device adds. */
export interface ChatListRow {
  conversation_id: string;
  kind: ChatKind;
  is_group: boolean;
  title: string | null;
  photo_path: string | null;
  /** The user included. */
  member_count: number;
  other_id: string | null;
  other_name: string | null;
  other_phone: string | null;
  last_id: string | null;
  /** Opened when this device can, else empty. */
  last_body: string;
  last_kind: MessageKind | null;
  last_sender: string | null;
  last_sender_name: string | null;
  last_at: IsoTime | null;
  unread: number;
  marked_unread: boolean;
  /** An unread message mentions the user. */
  mentioned: boolean;
  pinned_at: IsoTime | null;
  muted_until: IsoTime | null;
  archived: boolean;
  /** How far the other person has read and received; in a group, how far everybody has. */
  other_last_read_at: IsoTime | null;
  other_last_delivered_at: IsoTime | null;

  /** The last message did not open on this device. */
  last_locked?: true;
  last_round?: true;
  /** The newest own message is still in the outbox, or was given up there. */
  pending?: 'sending' | 'failed';
}

export type GroupPermission = 'info' | 'add' | 'invite' | 'media' | 'polls' | 'calls' | 'pin';
export type PermissionValue = 'all' | 'admins';

export interface ChatMember {
  id: string;
  role: 'member' | 'admin';
  /** The name that the member chose for this chat; may be empty. */
  nickname: string;
  name: string;
  avatarPath: string | null;
  phone: string | null;
  lastReadAt: IsoTime | null;
  lastDeliveredAt: IsoTime | null;
  restrictedUntil: IsoTime | null;
}

/** One chat in full, as the signed-in user may see it. */
export interface ChatDetails {
  kind: ChatKind;
  isGroup: boolean;
  title: string;
  description: string;
  notice: string;
  photoPath: string | null;
  adminsOnly: boolean;
  /** 0 is off. */
  disappearSecs: number;
  approveJoins: boolean;
  advPrivacy: boolean;
  owner: string | null;
  perms: Partial<Record<GroupPermission, PermissionValue>>;
  inCommunity: boolean;
  /** The backend's word on whether the user may write here now. */
  canSend: boolean;
  /** The seller of a chat with a shop. */
  shop: string | null;
  /** People who wait to be let in; shown to admins. */
  requests: number;
  members: ChatMember[];
  me: {
    role: 'member' | 'admin';
    nickname: string;
    mutedUntil: IsoTime | null;
    pinnedAt: IsoTime | null;
    archived: boolean;
    notifSound: string;
    /** Null follows the setting of the account. */
    receipts: 'on' | 'off' | null;
    clearedAt: IsoTime | null;
    restrictedUntil: IsoTime | null;
  };
}

/** What a member chooses for one chat and may change directly. */
export interface ChatPrefs {
  pinned_at?: IsoTime | null;
  muted_until?: IsoTime | null;
  marked_unread?: boolean;
  archived?: boolean;
  nickname?: string;
  notif_sound?: string;
  cleared_at?: IsoTime;
  hidden?: boolean;
}

/** A row of `conversation_members` as the live feed tells it. The user's own choices come apart, in a `ChatSignal`. */
export interface MemberRow {
  conversation_id: string;
  user_id: string;
  hidden?: boolean;
  cleared_at?: IsoTime | null;
  pinned_at?: IsoTime | null;
  muted_until?: IsoTime | null;
  archived?: boolean;
  marked_unread?: boolean;
  last_read_at?: IsoTime | null;
  last_delivered_at?: IsoTime | null;
}

/** What the live feed cannot tell by the rows themselves: who left, what was taken back, what the user chose elsewhere. */
export interface ChatSignal {
  what: 'left' | 'choices' | 'reaction' | 'vote' | 'pin';
  conversation_id: string;
  user_id: string;
  message_id: string;
  choices: Partial<MemberRow> | null;
}

/** A message that this device still has to send, with all that was done for it so far. */
export interface OutboxJob {
  /** The message's id; a job that takes a message back has the id of the job that sent it. */
  id: string;
  /** The account that sends it; jobs of old versions of the app have none. */
  owner?: string;
  conv: string;
  msg: Message;
  hd?: boolean;
  /** Its file is not the outbox's yet: where the app ends now, the file may be gone. */
  copying?: boolean;
  /** Written without a network. */
  offline?: boolean;
  /** Forwarded media: the stored objects to copy. */
  copy?: { path: string; parts?: number; thumb?: string };
  /** Attempts that failed. */
  tries: number;
  /** Time of the next attempt in ms; 0 is at once. */
  next: number;
  failed?: boolean;
  /** Why it was given up. */
  why?: string;
  paused?: boolean;
  /** The user allowed this upload to use mobile data. */
  anyNetwork?: boolean;
  /** Listeners know that it waits for Wi-Fi. */
  shownWaiting?: boolean;
  prepared?: boolean;
  /** Whether the file goes up locked; absent until that is decided. */
  lock?: boolean;
  lockKey?: string;
  lockedUri?: string;
  plan?: UploadPlan;
  mediaPath?: string;
  thumbPath?: string;
  thumbKey?: string;
  /** The meta as it will be sent; until then the message's own counts. */
  meta?: MessageMeta;
  /** The insert was started at least once, so the message may have arrived. */
  sending?: boolean;
  sent?: boolean;
  /** Takes the message back instead of sending it. */
  retract?: boolean;
}
