/** Sends copies of messages to other chats. */
import { type Href, Redirect, router } from 'expo-router';
import { useEffect, useState } from 'react';
import { showAlert } from '@/foundation/alerts';
import { goBack } from '@/foundation/links/goBack';
import { useOneAtATime } from '@/foundation/timing/useOneAtATime';
import { useI18n } from '@/i18n/engine';
import { previewOf } from '@/messages/previews';
import { refresh } from '@/messaging/list/chatList';
import { loadMessagesByIds, newId } from '@/messaging/messageService';
import { enqueue } from '@/messaging/outbox/outbox';
import type { Message } from '@/messaging/types';
import { useSession } from '@/session/SessionProvider';
import { ChatPicker } from './ChatPicker';
import { canForward, copyFor, mostChats } from './copies';

/** `ids`: in the order in which the copies stand in the other chats. */
export function ForwardScreen({ ids }: { ids: readonly string[] }) {
  const { t, lang } = useI18n();
  const { user } = useSession();
  const { busy, run } = useOneAtATime();
  const messages = useMessages(ids);
  const [chosen, setChosen] = useState<readonly string[]>([]);
  if (!user) return <Redirect href="/welcome" />;

  const most = mostChats(messages);
  const choose = (conv: string) => {
    if (chosen.includes(conv)) setChosen(chosen.filter((other) => other !== conv));
    else if (chosen.length < most) setChosen([...chosen, conv]);
    else showAlert('', most === 1 ? t.forwardManyLimit : t.forwardLimit);
  };

  const send = () =>
    run(async () => {
      if (!messages.length) return;
      const now = Date.now();
      let failed = 0;
      for (const conv of chosen) {
        for (const [index, source] of messages.entries()) {
          const { message, options } = copyFor(conv, source, { id: newId(), at: now + index, lang });
          await enqueue(message, options).catch(() => {
            failed += 1;
          });
        }
      }
      refresh();
      if (failed) showAlert('', t.forwardSomeFailed);
      // Back to it when it is the chat from which the messages come.
      if (chosen.length === 1) router.dismissTo(`/chat/${chosen[0]}` as Href);
      else goBack();
    });

  return (
    <ChatPicker
      title={t.forwardTo}
      about={messages[0] && previewOf(messages[0], t, lang)}
      chosen={chosen}
      choose={choose}
      busy={busy}
      onSend={send}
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
