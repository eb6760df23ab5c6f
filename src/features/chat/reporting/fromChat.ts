/** Reports that begin in an open chat. */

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
    // There may be nobody else in a chat that is no group: the service's team, or somebody whose account is gone.
    title: room.details?.isGroup ? t.reportGroupTitle : t.rpTitle(title),
    target: partner?.id ?? null,
    conv,
    canBlock: !!partner,
    recent: () => recentLines(chat),
    onSent: afterwards(chat),
  });
}
