/** What notifications carry, pushed ones and the app's own, and what becomes of them. */
import type { Href } from 'expo-router';
import { placeOf } from '@/foundation/links/linkPlace';
import type { NoticeTap } from '@/platform/types';

/** Every field may be missing, or of another type than it should be. */
export interface PushData {
  type?: 'call' | 'call_cancel' | 'msg_del' | 'read' | 'signin' | 'channel';
  conversationId?: string;
  /** Only on reminders, which somebody asked for. */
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
type Told = { [Field in keyof PushData]?: unknown };

/** Pushes that never show as a notification in the app: calls have a screen of their own, and the others only remove something. */
const NEVER_SHOWN: readonly unknown[] = ['call', 'call_cancel', 'msg_del', 'read'];

/** Whether a notification is shown while the app is in the foreground. */
export function isShownInFront({ type, messageId, conversationId }: Told, chatInSight: string | null): boolean {
  if (NEVER_SHOWN.includes(type)) return false;
  return typeof messageId === 'string' || chatInSight === null || conversationId !== chatInSight;
}

type TapEffect = { open: Href } | { remember: string } | { decline: string } | null;

const ID = /^[0-9a-f-]{36}$/i;
const text = (value: unknown): string => (typeof value === 'string' || typeof value === 'number' ? String(value) : '');
const flag = (value: unknown): string => (value ? '1' : '0');

export function effectOf({ action, data }: Pick<NoticeTap, 'action' | 'data'>, isPinDue: boolean): TapEffect {
  const told: Told = data;
  const { type, conversationId, messageId, callId, channelId } = told;
  if (isPinDue && type !== 'call') {
    return typeof conversationId === 'string' && ID.test(conversationId)
      ? { remember: `/chat/${conversationId}` }
      : null;
  }
  if (type === 'call_cancel') return null;
  if (type === 'call' && typeof callId === 'string') {
    if (action === 'decline') return { decline: callId };
    const params = {
      id: callId,
      role: 'callee',
      conv: text(conversationId),
      video: flag(told.video),
      name: (told.group ? text(told.groupTitle) : '') || text(told.callerName),
      answer: flag(action === 'answer'),
    };
    return { open: { pathname: '/call/[id]', params } };
  }
  if (type === 'signin') return { open: '/settings/devices' };
  if (type === 'channel' && typeof channelId === 'string') {
    return { open: { pathname: '/channel/[id]', params: { id: channelId } } };
  }
  if (typeof conversationId === 'string') {
    const jump = typeof messageId === 'string' && { jump: messageId, jat: text(told.messageAt) };
    return { open: { pathname: '/chat/[id]', params: { id: conversationId, ...jump } } };
  }
  // Other people's events name such links, so they may open no more than any other link.
  const place = typeof told.url === 'string' && told.url.startsWith('ruzuvavi://') && placeOf(told.url);
  return place ? { open: place as Href } : null;
}
