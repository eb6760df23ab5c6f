import type { OpenChat } from '@/features/chat';
import { confirm } from '@/foundation/alerts';
import { setSummaryConsented, summaryConsented } from '@/session/aiConsent';
import { perChat } from './perChat';

const latest = perChat((chat) => ({ chat }));
export const rememberLatestChat = (chat: OpenChat): void => {
  latest(chat).chat = chat;
};

/**
 * Runs `action` once the user has agreed to send chat content to the AI. The app asks once per account. `agree` is the
 * label of the button. `action` gets the latest state of the chat, because a message may be deleted while the alert is
 * open.
 */
export function withConsent(chat: OpenChat, title: string, agree: string, action: (chat: OpenChat) => void): void {
  const { myId, t } = chat;
  if (summaryConsented(myId)) {
    action(chat);
    return;
  }
  confirm(t, {
    title,
    message: t.aiChatConsent,
    action: agree,
    isDestructive: false,
    onConfirm: () => {
      setSummaryConsented(myId);
      action(latest(chat).chat);
    },
  });
}
