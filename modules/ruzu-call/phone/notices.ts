/** Notifications of messages, one for each chat with its latest lines, made on the phone because only it can read them. */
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

export interface MessageNotice {
  conv: string;
  messageId: string;
  /** In ms. */
  at: number;
  /** The same as the backend writes it. */
  messageAt: string;
  title: string;
  text: string;
  /** What the phone puts before the reader's own replies. */
  me: string;
  /** Who wrote it, where the title names a group. */
  author?: string;
  channel: string;
  isSilent: boolean;
  /** Tells neither who writes nor what. */
  isSecret: boolean;
  /** Comes back with taps and buttons. */
  data: NoticeData;
  /** What the buttons say; without them there are none. */
  buttons?: { reply: string; emojis: readonly string[] };
}

interface Line extends Pick<MessageNotice, 'at' | 'messageAt'> {
  id: string;
  text: string;
  author: string;
}

const MOST_LINES = 6;
/** The phone shows no more of a line, and refuses notifications that are far too long. */
const LONGEST_TEXT = 300;

const idOf = (conv: string) => `chat.${conv}`;

/** Whether this phone shows notifications of its own and rings; until it is known, it is sent ready ones. */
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
    // Enough to show the rest again when one of the lines is taken back.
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

export const tellOfMessage = (notice: MessageNotice): Promise<void> =>
  inTurn(async () => {
    const { messageId: id, at, messageAt, text, author = '' } = notice;
    const shown = await shownFor(notice.conv);
    // What was told before the chat was locked, or since, says nothing here.
    const isSame = !!shown && isSecret(shown) === notice.isSecret;
    const before = isSame ? linesOf(shown).filter((line) => line.id !== id) : [];
    const line = { id, at, messageAt, text: text.slice(0, LONGEST_TEXT), author };
    await show({ ...notice, text: '' }, [...before, line].sort((a, b) => a.at - b.at).slice(-MOST_LINES));
  });

/** Chats that were locked just now leave nothing of theirs behind. */
const hideTold = (): Promise<void> =>
  inTurn(async () => {
    for (const { id, data } of await shownNotices()) {
      if (data.secret === '0' && state.isChatLocked(data.conversationId!)) await hideNotice(id);
    }
  });

/** Removes messages from a notification that were read on another device or deleted. The others stay, without a new sound. */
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
    return conversations === '[]' ? undefined : hideTold();
  },
  setQuietHours: state.setQuietHours,
  /** `ring`: calls wake it without words. `message`: so do messages, with their locked text. */
  pushCaps: () => (isAble ? ['ring', 'message'] : []),
  takePendingReplies: state.takeReplies,
};
