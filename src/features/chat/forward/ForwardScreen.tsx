/** Forwards messages to other chats. */
import { Redirect } from 'expo-router';
import { useCallback } from 'react';
import { previewOf } from '@/bubbles/previews';
import { useLoaded } from '@/foundation/timing/useLoaded';
import { useI18n } from '@/i18n/engine';
import { loadMessagesByIds, newId } from '@/messaging/messageService';
import type { Message } from '@/messaging/types';
import { useSession } from '@/session/SessionProvider';
import { ChatPicker } from './ChatPicker';
import { canForward, copyFor, mostChats } from './copies';
import { chosenMessages } from './openForward';
import { useForwarding } from './useForwarding';

/** `ids` are in the order in which the copies are sent. */
export function ForwardScreen({ ids }: { ids: readonly string[] }) {
  const { t, lang } = useI18n();
  const { user } = useSession();
  const { value, failed } = useMessages(ids);
  const messages = value ?? [];
  const { chosen, choose, busy, send } = useForwarding(mostChats(messages));
  if (!user) return <Redirect href="/welcome" />;

  const copies = (chats: readonly string[]) => {
    const now = Date.now();
    return chats.flatMap((conv) =>
      messages.map((source, index) => copyFor(conv, source, { id: newId(), at: now + index, lang })),
    );
  };
  const isGone = value?.length === 0;
  const note = isGone ? t.messageUnavailable : failed && !value ? t.loadError : undefined;
  return (
    <ChatPicker
      title={t.forwardTo}
      about={messages[0] && previewOf(messages[0], t, lang)}
      chosen={chosen}
      choose={choose}
      note={note}
      busy={busy || !value}
      onSend={() => send(copies)}
    />
  );
}

/** Undefined until they are loaded. A browser that loads this page again has only their ids. */
function useMessages(ids: readonly string[]) {
  const wanted = ids.join();
  const load = useCallback(async (): Promise<readonly Message[]> => {
    const chosen = chosenMessages(wanted);
    if (chosen) return chosen;
    const order = wanted.split(',');
    const found = await loadMessagesByIds(order.filter(Boolean));
    return found.filter(canForward).sort((a, b) => order.indexOf(a.id) - order.indexOf(b.id));
  }, [wanted]);
  return useLoaded(load);
}
