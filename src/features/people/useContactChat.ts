import { useNavigation } from 'expo-router';
import { useEffect, useState } from 'react';
import { showAlert } from '@/foundation/alerts';
import { useI18n } from '@/i18n/engine';
import { isMarketChat } from '@/messaging/chatService';
import { useChats } from '@/messaging/list/ChatsProvider';
import { chatWith, directChat, whyNoChat } from './chatWith';

/**
 * The direct chat with a person, for their info page. `from` is the chat from which the page was opened. What the page
 * does in the chat creates it if need be.
 */
export function useContactChat(id: string, from?: string) {
  const { t } = useI18n();
  const { chats, refresh } = useChats();
  const navigation = useNavigation();
  const [known, setKnown] = useState<string | null>(null);
  const conv = directChat(chats, id) ?? known;

  // The chat list leaves out hidden chats, so the page falls back to the chat it was opened from. A shop chat never
  // counts: what it shows about its customer doesn't belong here.
  useEffect(() => {
    if (!from) return;
    isMarketChat(from).then(
      (isMarket) => !isMarket && setKnown(from),
      () => {},
    );
  }, [from]);

  const withChat = async (work: (conv: string) => unknown) => {
    let chat = conv;
    if (!chat) {
      try {
        chat = await chatWith(id);
      } catch (error) {
        showAlert('', whyNoChat(error, t));
        return;
      }
      setKnown(chat);
      refresh();
    }
    await work(chat);
  };
  /** The user may have left this screen while the chat was being created. */
  const continueInChat = (lead: (conv: string) => unknown) => withChat((chat) => navigation.isFocused() && lead(chat));
  return { conv, withChat, continueInChat };
}
