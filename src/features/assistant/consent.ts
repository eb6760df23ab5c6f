import type { OpenChat } from '@/features/chat';
import { showAlert } from '@/foundation/alerts';
import { setSummaryConsented, summaryConsented } from '@/session/aiConsent';
import { perChat } from './perChat';

const latest = perChat((chat) => ({ chat }));
export const noteLatest = (chat: OpenChat): void => {
  latest(chat).chat = chat;
};

/**
 * Nothing of a chat leaves the phone before its owner has agreed to it once. `agree` is what the button says. `action` gets the
 * chat as it is then: a message may be deleted while the question is read.
 */
export function withConsent(chat: OpenChat, title: string, agree: string, action: (chat: OpenChat) => void): void {
  const { myId, t } = chat;
  if (summaryConsented(myId)) {
    action(chat);
    return;
  }
  showAlert(title, t.aiChatConsent, [
    { text: t.cancel, style: 'cancel' },
    {
      text: agree,
      onPress: () => {
        setSummaryConsented(myId);
        action(latest(chat).chat);
      },
    },
  ]);
}
