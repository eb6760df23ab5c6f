/** Reports that begin in an open chat. */

import { report } from '@/features/reporting';
import type { Message } from '@/messaging/types';
import type { OpenChat } from '../state/chatState';
import { memberName } from '../state/names';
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
    canBlock: !chat.room.details?.isGroup,
    single: evidenceOf(message, chat),
    onSent: afterwards(chat),
  });
}

export function reportChat(chat: OpenChat): void {
  const { partner, conv, t } = chat;
  report({
    title: partner ? t.rpTitle(memberName(partner)) : t.reportGroupTitle,
    target: partner?.id ?? null,
    conv,
    canBlock: !!partner,
    recent: () => recentLines(chat),
    onSent: afterwards(chat),
  });
}
