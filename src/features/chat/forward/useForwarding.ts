import { router, useNavigation } from 'expo-router';
import { useState } from 'react';
import { showAlert } from '@/foundation/alerts';
import { goBack } from '@/foundation/links/goBack';
import { useOneAtATime } from '@/foundation/timing/useOneAtATime';
import { useI18n } from '@/i18n/engine';
import { refresh } from '@/messaging/list/chatList';
import { enqueue } from '@/messaging/outbox/outbox';
import type { Copy } from './copies';

/** The selected chats, limited to `most`, and a function that sends copies to them. */
export function useForwarding(most: number) {
  const { t } = useI18n();
  const navigation = useNavigation();
  const { busy, run } = useOneAtATime();
  const [chosen, setChosen] = useState<readonly string[]>([]);

  const tellLimit = () => showAlert('', most === 1 ? t.forwardManyLimit : t.forwardLimit);
  const choose = (conv: string) => {
    if (chosen.includes(conv)) setChosen(chosen.filter((other) => other !== conv));
    else if (chosen.length < most) setChosen([...chosen, conv]);
    else tellLimit();
  };

  /**
   * `copies` creates the messages for all chats; an empty result sends nothing. With `belongTogether`, a chat gets no
   * further copies after one could not be sent there.
   */
  const send = (copies: (chats: readonly string[]) => Copy[] | Promise<Copy[]>, belongTogether = false) =>
    run(async () => {
      // `most` can drop after the user has chosen: it depends on the messages, which may still be loading then.
      if (chosen.length > most) return tellLimit();
      const all = await copies(chosen);
      if (!all.length) return;
      const failed = new Set<string>();
      for (const { message, options } of all) {
        const conv = message.conversation_id;
        if (belongTogether && failed.has(conv)) continue;
        await enqueue(message, options).catch(() => failed.add(conv));
      }
      refresh();
      if (failed.size) showAlert('', t.forwardSomeFailed);
      // The user has left, or a call covers this screen. Deselects the chats, so that nothing is sent twice.
      if (!navigation.isFocused()) setChosen([]);
      // Goes back to the chat if the messages came from there.
      else if (chosen.length === 1) router.dismissTo(`/chat/${chosen[0]}`);
      else goBack();
    });

  return { chosen, choose, busy, send };
}
