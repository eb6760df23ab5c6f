/** The data of notifications, both pushed and the app's own, and what a tap on them does. */
import type { Href } from 'expo-router';
import { linkPathOf } from '@/foundation/links/linkPlace';
import type { NoticeTap } from '@/platform/types';
import type { PushKind } from '../../../supabase/functions/_shared/pushTexts';

/** Every field may be missing or have the wrong type. */
interface PushData {
  type?: PushKind;
  conversationId?: string;
  /** Only reminders have it. They show even while their chat is open. */
  messageId?: string;
  messageAt?: string | number;
  channelId?: string;
  callId?: string;
  video?: boolean;
  group?: boolean;
  groupTitle?: string;
  callerName?: string;
  url?: string;
}
type UntrustedData = { [Field in keyof PushData]?: unknown };

/**
 * Pushes that never show as a notification in the app: calls have their own screen, the others only remove something.
 */
const NEVER_SHOWN: readonly unknown[] = ['call', 'call_cancel', 'msg_del', 'read'];

/** Whether a notification is shown while the app is in the foreground. */
export function isShownInFront(
  { type, messageId, conversationId }: UntrustedData,
  chatInSight: string | null,
): boolean {
  if (NEVER_SHOWN.includes(type)) return false;
  return typeof messageId === 'string' || chatInSight === null || conversationId !== chatInSight;
}

type TapEffect = { open: Href } | { remember: string } | { decline: string } | null;

const ID = /^[0-9a-f-]{36}$/i;
const text = (value: unknown): string => (typeof value === 'string' || typeof value === 'number' ? String(value) : '');
const flag = (value: unknown): string => (value ? '1' : '0');

export function effectOf({ action, data }: Pick<NoticeTap, 'action' | 'data'>, isPinDue: boolean): TapEffect {
  const fields: UntrustedData = data;
  const { conversationId, messageId, callId, channelId } = fields;
  const kind = fields.type as PushKind | undefined;
  if (isPinDue && kind !== 'call') {
    return typeof conversationId === 'string' && ID.test(conversationId)
      ? { remember: `/chat/${conversationId}` }
      : null;
  }
  switch (kind) {
    case 'call': {
      if (typeof callId !== 'string') break;
      if (action === 'decline') return { decline: callId };
      const params = {
        id: callId,
        role: 'callee',
        conv: text(conversationId),
        video: flag(fields.video),
        name: (fields.group ? text(fields.groupTitle) : '') || text(fields.callerName),
        answer: flag(action === 'answer'),
      };
      return { open: { pathname: '/call/[id]', params } };
    }
    case 'call_cancel':
    case 'msg_del':
    case 'read':
      return null;
    case 'signin':
      return { open: '/settings/devices' };
    case 'payment':
      return { open: '/wallet' };
    case 'channel':
      if (typeof channelId !== 'string') break;
      return { open: { pathname: '/channel/[id]', params: { id: channelId } } };
    default:
      // Also a kind that only newer versions of the app know.
      kind satisfies undefined;
  }
  if (typeof conversationId === 'string') {
    const jump = typeof messageId === 'string' && { jump: messageId, jat: text(fields.messageAt) };
    return { open: { pathname: '/chat/[id]', params: { id: conversationId, ...jump } } };
  }
  // This link may come from another user's event, so it may open no more than any other link.
  const place = typeof fields.url === 'string' && fields.url.startsWith('ruzuvavi://') && linkPathOf(fields.url);
  return place ? { open: place } : null;
}
