/** Actions of the chat menus. The list changes once the backend has accepted an action. */
import { attempt, confirm, showAlert } from '@/foundation/alerts';
import { serverNow } from '@/foundation/backend/backend';
import type { Dictionary } from '@/i18n/en';
import { canUseBiometrics, unlockWithPhone } from '@/keys/appLock';
import { isChatLocked, markLockedChatOpened, setChatLocked } from '@/keys/lockedChats';
import { phoneLock } from '@/platform/phoneLock';
import { queueMarkRead } from '../actionQueue';
import { deleteChat, leaveGroup, setChatPrefs } from '../chatService';
import { hideReminderTexts } from '../reminders';
import type { ChatListRow, ChatPrefs } from '../types';
import { readLocally, refresh } from './chatList';
import { chatName } from './chatNames';
import { closeBeside } from './openChat';

/** A date so far in the future that the chat stays muted for good. */
const FOR_EVER = '2999-01-01T00:00:00Z';
const HOUR_MS = 3_600_000;

export const muteTimes = (t: Dictionary) => [
  { label: t.mute8h, until: () => new Date(serverNow() + 8 * HOUR_MS).toISOString() },
  { label: t.mute1w, until: () => new Date(serverNow() + 7 * 24 * HOUR_MS).toISOString() },
  { label: t.muteAlways, until: () => FOR_EVER },
];

async function change(t: Dictionary, request: () => Promise<unknown>): Promise<void> {
  if (await attempt(t, request)) refresh();
}

export const setPrefs = (row: ChatListRow, myId: string, fields: ChatPrefs, t: Dictionary): Promise<void> =>
  change(t, () => setChatPrefs(row.conversation_id, myId, fields));

export async function markRead({ conversation_id: conv }: ChatListRow, t: Dictionary): Promise<void> {
  readLocally(conv);
  if (!(await attempt(t, () => queueMarkRead(conv)))) refresh();
}

export async function toggleLock(
  { conversation_id: conv }: Pick<ChatListRow, 'conversation_id'>,
  t: Dictionary,
): Promise<void> {
  const locks = !isChatLocked(conv);
  if (locks && !(await canUseBiometrics())) {
    showAlert('', t.noFingerprint);
    return;
  }
  if (phoneLock.exists && !(await unlockWithPhone(locks ? t.lockChat : t.unlockChat, t.cancel))) return;
  setChatLocked(conv, locks);
  if (!locks) return;
  hideReminderTexts(conv, t.reminderLocked);
  showAlert('', t.lockChatDone);
}

/**
 * Asks for the phone's screen lock once for all these chats. They stay unlocked until the app goes to the background.
 */
export async function openLocked(convs: readonly string[], t: Dictionary): Promise<boolean> {
  if (!phoneLock.exists) return true;
  if (!(await canUseBiometrics())) {
    showAlert('', t.noFingerprint);
    return false;
  }
  if (!(await unlockWithPhone(t.unlockRuzuvavi, t.cancel))) return false;
  convs.forEach(markLockedChatOpened);
  return true;
}

export function leaveOrDelete(row: ChatListRow, myId: string, t: Dictionary): void {
  const conv = row.conversation_id;
  const [title, body, label, work] = row.is_group
    ? [t.deleteGroupTitle, t.deleteGroupBody, t.leaveAndDelete, () => leaveGroup(conv)]
    : [t.deleteChatTitle(chatName(row)), t.deleteChatBody, t.delete, () => deleteChat(conv, myId)];
  confirm(t, {
    title,
    message: body,
    action: label,
    onConfirm: () => change(t, () => work().then(() => closeBeside(conv))),
  });
}
