/** Reports that the user starts in an open chat. */

import { report } from '@/features/reporting';
import type { Message } from '@/messaging/types';
import type { OpenChat } from '../state/chatState';
import { evidenceOf, recentLines } from './evidence';

const afterwards =
  ({ room, setPartnerInfo }: OpenChat) =>
  (blocked: boolean) => {
    if (blocked) setPartnerInfo((held) => held && { ...held, blocked_by_me: true });
    room.refreshDetails();
  };

export function reportMessage(chat: OpenChat, message: Message): void {
  report({
    title: chat.t.rpMsgTitle,
    target: message.sender_id,
    conv: chat.conv,
    canBlock: !!chat.partner,
    single: evidenceOf(message, chat),
    onSent: afterwards(chat),
  });
}

export function reportChat(chat: OpenChat): void {
  const { partner, conv, title, room, t } = chat;
  report({
    // A direct chat may have no other person: it is with the Ruzuvavi team, or the account is gone.
    title: room.details?.isGroup ? t.reportGroupTitle : t.rpTitle(title),
    target: partner?.id ?? null,
    conv,
    canBlock: !!partner,
    recent: () => recentLines(chat),
    onSent: afterwards(chat),
  });
}
