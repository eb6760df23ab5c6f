/**
 * Message notifications, one per chat with its latest lines. The phone creates them itself, because only it can decrypt the
 * messages.
 */
import type { Operations } from '../operations';
import * as state from './noticeState';
import {
  asHtml,
  hideNotice,
  inTurn,
  type NoticeData,
  notifier,
  notifyKit,
  showNotice,
  shownNotices,
  silently,
} from './notifier';

interface MessageNotice {
  conv: string;
  messageId: string;
  /** In ms. */
  at: number;
  /** The same time in the backend's format. */
  messageAt: string;
  title: string;
  text: string;
  /** The name that the phone shows with the user's own replies. */
  me: string;
  /** The sender, if the title is the name of a group. */
  author?: string;
  channel: string;
  isSilent: boolean;
  /** The notification shows neither the sender nor the text. */
  isSecret: boolean;
  /** Returned when the user taps the notification or its buttons. */
  data: NoticeData;
  /** The labels of the buttons. Without them there are none. */
  buttons?: { reply: string; emojis: readonly string[] };
}

interface Line extends Pick<MessageNotice, 'at' | 'messageAt'> {
  id: string;
  text: string;
  author: string;
}

const MOST_LINES = 6;
/** The phone shows no more of a line, and refuses notifications that are much too long. */
const LONGEST_TEXT = 300;

const idOf = (conv: string) => `chat.${conv}`;

/**
 * Whether this phone can create its own notifications and ring. Until it reports this, the backend sends finished
 * notifications.
 */
let isAble = false;
export function setAble(): void {
  isAble = true;
}

function linesOf(data: NoticeData | undefined): Line[] {
  try {
    return JSON.parse(data?.lines ?? '[]');
  } catch {
    return [];
  }
}

const isSecret = (data: NoticeData) => data.secret === '1';

const shownFor = async (conv: string) => (await shownNotices()).find(({ id }) => id === idOf(conv))?.data;

async function show(notice: MessageNotice, lines: Line[]): Promise<void> {
  const { conv, title, me, author, channel, isSilent, isSecret, data, buttons } = notice;
  const { AndroidCategory, AndroidStyle } = notifyKit();
  const newest = lines.at(-1)!;
  await showNotice({
    id: idOf(conv),
    title,
    body: newest.text,
    // Contains enough to show the remaining lines again when one of them is deleted.
    data: {
      ...data,
      messageId: newest.id,
      messageAt: newest.messageAt,
      secret: isSecret ? '1' : '0',
      lines: JSON.stringify(lines),
      notice: JSON.stringify({ ...notice, data: {} }),
    },
    channelId: channel,
    android: {
      category: AndroidCategory.MESSAGE,
      timestamp: newest.at,
      showTimestamp: true,
      ...(isSilent && silently()),
      style: isSecret
        ? undefined
        : {
            type: AndroidStyle.MESSAGING,
            person: { name: me },
            ...(author && { title: asHtml(title), group: true }),
            messages: lines.map((line) => ({
              text: asHtml(line.text),
              timestamp: line.at,
              person: { name: line.author || title },
            })),
          },
      actions: buttons && [
        { title: asHtml(buttons.reply), pressAction: { id: 'reply' }, input: { placeholder: buttons.reply } },
        ...buttons.emojis.map((emoji) => ({ title: emoji, pressAction: { id: `react ${emoji}` } })),
      ],
    },
  });
}

export const showMessageNotice = (notice: MessageNotice): Promise<void> =>
  inTurn(async () => {
    const { messageId: id, at, messageAt, text, author = '' } = notice;
    const shown = await shownFor(notice.conv);
    // Lines from before the chat was locked or unlocked are dropped.
    const isSame = !!shown && isSecret(shown) === notice.isSecret;
    const before = isSame ? linesOf(shown).filter((line) => line.id !== id) : [];
    const line = { id, at, messageAt, text: text.slice(0, LONGEST_TEXT), author };
    await show({ ...notice, text: '' }, [...before, line].sort((a, b) => a.at - b.at).slice(-MOST_LINES));
  });

/** Removes notifications that show the content of chats that have just been locked. */
const hideLockedChats = (): Promise<void> =>
  inTurn(async () => {
    for (const { id, data } of await shownNotices()) {
      if (data.secret === '0' && state.isChatLocked(data.conversationId!)) await hideNotice(id);
    }
  });

/** Removes messages that were read on another device or deleted. The other lines stay, without a new sound. */
export const dropLines = (conv: string, isGone: (line: Line) => boolean): Promise<void> =>
  inTurn(async () => {
    const data = await shownFor(conv);
    const lines = linesOf(data);
    const left = lines.filter((line) => !isGone(line));
    if (!data || left.length === lines.length) return;
    if (!left.length) return hideNotice(idOf(conv));
    const { lines: _, notice, ...rest } = data;
    await show({ ...JSON.parse(notice!), data: rest, isSilent: true }, left);
  });

export const clearChat = (conv: string): Promise<void> => inTurn(() => hideNotice(idOf(conv)));

export const notices: Partial<Operations> = {
  setE2EKeys: state.setKeys,
  clearE2EKeys() {
    state.clearKeys();
    return inTurn(() => notifier().cancelDisplayedNotifications());
  },
  setSeen: state.setSeen,
  setOpenChat: state.setOpenChat,
  clearChatNotifications: clearChat,
  setLockedChats(conversations) {
    state.setLockedChats(conversations);
    return conversations === '[]' ? undefined : hideLockedChats();
  },
  setQuietHours: state.setQuietHours,
  /** `ring`: calls wake the app with a push without text. `message`: messages do too, with their encrypted text. */
  pushCaps: () => (isAble ? ['ring', 'message'] : []),
  takePendingReplies: state.takeReplies,
};
