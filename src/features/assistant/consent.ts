import type { OpenChat } from '@/features/chat';
import { showAlert } from '@/foundation/alerts';
import { setSummaryConsented, summaryConsented } from '@/session/aiConsent';

/** Nothing of a chat leaves the phone before its owner has agreed to it once. `agree` is what the button says. */
export function withConsent({ myId, t }: OpenChat, title: string, agree: string, action: () => void): void {
  if (summaryConsented(myId)) {
    action();
    return;
  }
  showAlert(title, t.aiChatConsent, [
    { text: t.cancel, style: 'cancel' },
    {
      text: agree,
      onPress: () => {
        setSummaryConsented(myId);
        action();
      },
    },
  ]);
}
