/** Takes messages away: from this phone, or from everybody's. */
import type { AlertButton } from 'react-native';
import { showAlert } from '@/foundation/alerts';
import { serverNow } from '@/foundation/backend/backend';
import { queueDelete, queueHide } from '@/messaging/actionQueue';
import { refresh } from '@/messaging/list/chatList';
import { stopLive } from '@/messaging/liveShares';
import { asDeleted, isSettled, ms } from '@/messaging/mergeMessages';
import { isQueued } from '@/messaging/outbox/outbox';
import type { Message } from '@/messaging/types';
import { letGo } from '../list/goneMessages';
import type { OpenChat } from '../state/chatState';

const TAKE_BACK_MS = 172_800_000;

/** The backend's time at a moment of this device's clock, which may be wrong by hours. */
export const serverTimeAt = (at: number): number => at + serverNow() - Date.now();

/** `at`: the moment, by this device's clock, by which their age is judged. */
export function canDeleteForEveryone(
  { myId, room, isAdmin }: Pick<OpenChat, 'myId' | 'room' | 'isAdmin'>,
  messages: readonly Message[],
  at: number,
): boolean {
  const mayAll = isAdmin && !!room.details?.isGroup;
  const oldest = serverTimeAt(at) - TAKE_BACK_MS;
  return messages.every(
    (message) =>
      isSettled(message) &&
      message.kind !== 'deleted' &&
      (mayAll || (message.sender_id === myId && ms(message.created_at) > oldest)),
  );
}

export function confirmDelete(chat: OpenChat, messages: readonly Message[], at: number): void {
  if (!messages.length) return;
  const { t } = chat;
  const buttons: AlertButton[] = [
    { text: t.cancel, style: 'cancel' },
    { text: t.deleteForMe, style: 'destructive', onPress: () => deleteForMe(chat, messages) },
  ];
  if (canDeleteForEveryone(chat, messages, at)) {
    buttons.push({ text: t.deleteForEveryone, style: 'destructive', onPress: () => deleteForAll(chat, messages) });
  }
  showAlert(messages.length === 1 ? t.deleteMessageTitle : t.deleteMessagesTitle(messages.length), '', buttons);
}

/** With an own live location the button that ends it goes away, so it ends. */
function endShares(messages: readonly Message[], myId: string): void {
  for (const { id, sender_id, meta } of messages) if (sender_id === myId && meta?.live) stopLive(id);
}

async function deleteForMe({ room, hold, state, myId, t }: OpenChat, messages: readonly Message[]): Promise<void> {
  const ids = messages.map(({ id }) => id);
  hold({ selectedIds: [] });
  state.set((held) => letGo(held, ({ id }) => ids.includes(id)));
  endShares(messages, myId);
  room.remove(ids);
  const sent: Message[] = [];
  for (const message of messages) {
    // What was on its way when the question came up may have arrived since.
    if (!isSettled(message) && (await isQueued(message.id))) room.cancelPending([message.id]);
    else sent.push({ ...message, pending: false });
  }
  if (!sent.length) return;
  try {
    await queueHide(sent.map(({ id }) => id));
  } catch {
    room.merge(sent);
    showAlert('', t.actionFailed);
  }
  refresh();
}

async function deleteForAll({ room, hold, myId, t }: OpenChat, messages: readonly Message[]): Promise<void> {
  hold({ selectedIds: [] });
  endShares(messages, myId);
  const now = new Date(serverNow()).toISOString();
  room.merge(messages.map((message) => asDeleted(message, now)));
  // All are in the queue before the first answer: the app may be closed before. What is refused comes back by itself.
  const answers = await Promise.allSettled(messages.map((message) => queueDelete(message, message.sender_id === myId)));
  if (answers.some(({ status }) => status === 'rejected')) showAlert('', t.actionFailed);
  refresh();
}
