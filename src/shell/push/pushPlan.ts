/** Decides what to do with a push without a text of its own, for which the app has to show the notification. */
import type { IncomingCallNotice } from '@/foundation/phone/companion';
import { ms } from '@/messaging/mergeMessages';

/** Every field may be missing or have the wrong type. */
export type Pushed = Record<string, unknown>;

export interface PhoneNow {
  /** The signed-in user. */
  uid: string | null;
  isInFront: boolean;
  openChat: string | null;
  /** Whether notifications must not reveal anything of the chat. */
  isHidden(conv: string): boolean;
  /** Time up to which the chat was read, in ms. */
  seenUpTo(conv: string): number;
  isOver(callId: string): boolean;
  isQuiet: boolean;
}

export interface PushedMessage {
  conv: string;
  id: string;
  /** In the backend's format. */
  at: string;
  /** The chat's name. */
  title: string;
  /** The sender's name, in a group. */
  author: string;
  kind: string;
  /** The encrypted text with all that is needed to decrypt it, unless it is too long for a push. */
  body: string;
  /** The sender's id and public key. */
  sender: string;
  key: string;
  channel: string;
  isSilent: boolean;
  isSecret: boolean;
}

type PushPlan =
  /** The app is in the foreground and opens the call's screen. */
  | { is: 'incoming'; call: IncomingCallNotice }
  | { is: 'ring'; call: IncomingCallNotice; isSecret: boolean }
  | { is: 'callOver'; callId: string; status: string }
  | { is: 'retract'; conv: string; id: string }
  /** Read on another device, up to this time in ms. */
  | { is: 'read'; conv: string; at: number }
  | { is: 'tell'; message: PushedMessage }
  | null;

const text = (value: unknown): string => (typeof value === 'string' ? value : '');

const CHANNEL = /^(messages|msg_\w+)$/;

export function planOf(push: Pushed, now: PhoneNow): PushPlan {
  const { type } = push;
  const [callId, conv, id] = [text(push.callId), text(push.conversationId), text(push.messageId)];
  if (type === 'call_cancel') return callId ? { is: 'callOver', callId, status: text(push.status) } : null;
  // The backend may not know yet that another user, or none, is signed in here.
  if (!now.uid || push.uid !== now.uid) return null;
  if (type === 'call') {
    if (!callId || now.isOver(callId)) return null;
    const call: IncomingCallNotice = {
      callId,
      conversationId: conv,
      video: push.video === true,
      group: push.group === true,
      groupTitle: text(push.groupTitle),
      callerName: text(push.callerName),
    };
    return now.isInFront ? { is: 'incoming', call } : { is: 'ring', call, isSecret: now.isHidden(conv) };
  }
  const at = text(push.messageAt);
  if (type === 'read') return conv && ms(at) ? { is: 'read', conv, at: ms(at) } : null;
  if (!conv || !id) return null;
  if (type === 'msg_del') return { is: 'retract', conv, id };
  const isSeen = ms(at) <= now.seenUpTo(conv) || (now.isInFront && now.openChat === conv);
  if (type !== undefined || isSeen) return null;
  const isSecret = now.isHidden(conv);
  const channel = text(push.channel);
  return {
    is: 'tell',
    message: {
      conv,
      id,
      at,
      title: text(push.title),
      author: text(push.author),
      kind: text(push.kind),
      body: text(push.body),
      sender: text(push.sender),
      key: text(push.key),
      // A chat's own sound would reveal which chat it is.
      channel: CHANNEL.test(channel) && !isSecret ? channel : 'messages',
      isSilent: push.silent === true || now.isQuiet,
      isSecret,
    },
  };
}
