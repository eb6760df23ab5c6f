/** The entries in the menu of a message. Each one appears only while it can do something. */
import { plainText } from '@/foundation/text/richText';
import type { SheetOption } from '@/foundation/ui/sheets';
import { groupCan } from '@/messaging/chatService';
import { isSettled, ms } from '@/messaging/mergeMessages';
import { pauseUpload, resumeUpload, sendNow } from '@/messaging/outbox/outbox';
import { cancelReminder, reminderFor } from '@/messaging/reminders';
import { isStarred } from '@/messaging/stars';
import type { Message } from '@/messaging/types';
import { canForward } from '../forward/copies';
import { openForward } from '../forward/openForward';
import { isEvidence } from '../reporting/evidence';
import { reportMessage } from '../reporting/fromChat';
import { type MessageEntry, messageMenu } from '../slots';
import type { OpenChat } from '../state/chatState';
import { confirmDelete, serverTimeAt } from './deleting';
import { copy, keep, replyPrivately, stopSending, toggleStar } from './messageActions';

/** From top to bottom. */
const ORDER = [
  'reply',
  'replyPrivately',
  'remind',
  'report',
  'sendNow',
  'pauseOrResume',
  'stopSending',
  'select',
  'copy',
  'selectText',
  'translate',
  'forward',
  'pin',
  'edit',
  'star',
  'addSticker',
  'keep',
  'info',
  'delete',
] as const;
type EntryName = (typeof ORDER)[number];

const EDITABLE_MS = 900_000;

const isOpened = ({ e2e }: Message) => e2e !== 'fail';
const isGone = ({ kind }: Message) => kind === 'deleted';
/** Whether the message is on the server and not deleted. */
const isThere = (message: Message) => isSettled(message) && !isGone(message);
const isUploading = ({ pending, failed, localUri, media_path }: Message) =>
  !!pending && !failed && !!localUri && !media_path;

const entries: Record<EntryName, MessageEntry> = {
  translate: (...args) => messageMenu.get('translate')?.(...args) ?? null,
  addSticker: (...args) => messageMenu.get('addSticker')?.(...args) ?? null,
  reply: (message, { room, t, hold }) =>
    isGone(message) || !room.details?.canSend
      ? null
      : { icon: 'reply', label: t.reply, onPress: () => hold({ replyTarget: message }) },
  replyPrivately(message, chat) {
    const isOthers = message.sender_id !== chat.myId;
    if (!chat.room.details?.isGroup || !isOthers || isGone(message) || !isOpened(message)) return null;
    return { icon: 'chat', label: chat.t.replyPrivately, onPress: () => replyPrivately(chat, message) };
  },
  remind(message, { t, hold }) {
    if (!isThere(message)) return null;
    return reminderFor(message.id)
      ? { icon: 'bell', label: t.cancelReminder, onPress: () => cancelReminder(message.id) }
      : { icon: 'bell', label: t.remindMe, onPress: () => hold({ remindSheetMessage: message }) };
  },
  report: (message, chat) =>
    message.sender_id !== chat.myId && isEvidence(message)
      ? { icon: 'flag', label: chat.t.reportMessage, danger: true, onPress: () => reportMessage(chat, message) }
      : null,
  sendNow: ({ id, pending, waitWifi }, { t }) =>
    pending && waitWifi ? { icon: 'send', label: t.sendNowOnData, onPress: () => sendNow(id) } : null,
  pauseOrResume(message, { t }) {
    const { id, paused, waitWifi } = message;
    if (!isUploading(message) || (waitWifi && !paused)) return null;
    return paused
      ? { icon: 'send', label: t.resumeUpload, onPress: () => resumeUpload(id) }
      : { icon: 'pause', label: t.pauseUpload, onPress: () => pauseUpload(id) };
  },
  stopSending: (message, chat) =>
    isUploading(message)
      ? { icon: 'close', label: chat.t.cancelSending, danger: true, onPress: () => stopSending(chat, message) }
      : null,
  select: ({ id }, { t, hold }) => ({
    icon: 'select',
    label: t.select,
    onPress: () => hold({ selectedIds: [id] }),
  }),
  copy: (message, chat) =>
    (message.kind === 'text' || message.kind === 'location') && isOpened(message)
      ? { icon: 'copy', label: chat.t.copy, onPress: () => copy(chat, message) }
      : null,
  selectText: (message, { t, hold }) =>
    message.kind === 'text' && isOpened(message) && plainText(message.body).length > 1
      ? { icon: 'text', label: t.selectText, onPress: () => hold({ selectTextMessage: message }) }
      : null,
  forward: (message, { room, t }) =>
    canForward(message) && room.details?.kind !== 'business'
      ? { icon: 'forward', label: t.forward, onPress: () => openForward([message]) }
      : null,
  pin(message, { room, t, hold, doUnpin }) {
    // Where the user can't write, nothing can be pinned either.
    if (!isThere(message) || !groupCan(room.details, 'pin') || room.details?.canSend === false) return null;
    return room.pins.some(({ message_id }) => message_id === message.id)
      ? { icon: 'pushpin', label: t.unpin, onPress: () => doUnpin(message) }
      : { icon: 'pushpin', label: t.pin, onPress: () => hold({ pinSheetMessage: message }) };
  },
  edit(message, { room, myId, t, hold }, at) {
    const { kind, sender_id, created_at, meta } = message;
    // Order notices are sent in the user's name, but the user didn't write them.
    const isWritten = kind === 'text' && meta?.auto !== 'order';
    const isOwnText = isWritten && sender_id === myId && isSettled(message) && isOpened(message);
    // Where the user can't write, there is no text field to edit in.
    if (!isOwnText || !room.details?.canSend || serverTimeAt(at) - ms(created_at) >= EDITABLE_MS) return null;
    return { icon: 'edit', label: t.edit, onPress: () => hold({ editingMessage: message }) };
  },
  star: (message, chat) =>
    isThere(message)
      ? {
          icon: 'star',
          label: isStarred(message.id) ? chat.t.unstar : chat.t.star,
          onPress: () => toggleStar(chat, [message]),
        }
      : null,
  keep(message, chat) {
    const { myId, t } = chat;
    const { sender_id, kept_by, expires_at } = message;
    if (!isThere(message) || message.view_once) return null;
    const change = (on: boolean) => () => keep(chat, message, on);
    if (!kept_by) return expires_at ? { icon: 'bookmark', label: t.keepInChat, onPress: change(true) } : null;
    if (kept_by !== myId && sender_id !== myId) return null;
    return { icon: 'bookmark', label: t.dontKeep, onPress: change(false) };
  },
  info: (message, { myId, t, showInfo }) =>
    message.sender_id === myId && isThere(message)
      ? { icon: 'info', label: t.messageInfo, onPress: () => showInfo(message) }
      : null,
  delete: (message, chat, at) =>
    chat.room.details?.kind === 'business' && isSettled(message)
      ? null
      : { icon: 'trash', label: chat.t.delete, danger: true, onPress: () => confirmDelete(chat, [message], at) },
};

export const messageOptions = (message: Message, chat: OpenChat, at: number): SheetOption[] =>
  ORDER.flatMap((name) => entries[name](message, chat, at) ?? []);
