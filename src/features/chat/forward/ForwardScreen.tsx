/** Forwards messages to other chats. */
import { Redirect } from 'expo-router';
import { useEffect, useState } from 'react';
import { previewOf } from '@/bubbles/previews';
import { showAlert } from '@/foundation/alerts';
import { useI18n } from '@/i18n/engine';
import { loadMessagesByIds, newId } from '@/messaging/messageService';
import type { Message } from '@/messaging/types';
import { useSession } from '@/session/SessionProvider';
import { ChatPicker } from './ChatPicker';
import { canForward, copyFor, mostChats } from './copies';
import { useForwarding } from './useForwarding';

/** `ids` are in the order in which the copies are sent. */
export function ForwardScreen({ ids }: { ids: readonly string[] }) {
  const { t, lang } = useI18n();
  const { user } = useSession();
  const messages = useMessages(ids);
  const { chosen, choose, busy, send } = useForwarding(mostChats(messages));
  if (!user) return <Redirect href="/welcome" />;

  const copies = (chats: readonly string[]) => {
    const now = Date.now();
    return chats.flatMap((conv) =>
      messages.map((source, index) => copyFor(conv, source, { id: newId(), at: now + index, lang })),
    );
  };
  return (
    <ChatPicker
      title={t.forwardTo}
      about={messages[0] && previewOf(messages[0], t, lang)}
      chosen={chosen}
      choose={choose}
      busy={busy}
      onSend={() => send(copies)}
    />
  );
}

function useMessages(ids: readonly string[]): readonly Message[] {
  const { t } = useI18n();
  const [messages, setMessages] = useState<readonly Message[]>([]);
  const wanted = ids.join();
  useEffect(() => {
    let isCurrent = true;
    const order = wanted.split(',');
    loadMessagesByIds(order.filter(Boolean)).then(
      (found) => {
        if (!isCurrent) return;
        setMessages(found.filter(canForward).sort((a, b) => order.indexOf(a.id) - order.indexOf(b.id)));
      },
      () => isCurrent && showAlert('', t.loadError),
    );
    return () => {
      isCurrent = false;
    };
  }, [wanted, t]);
  return messages;
}
