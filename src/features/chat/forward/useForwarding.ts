import { type Href, router } from 'expo-router';
import { useState } from 'react';
import { showAlert } from '@/foundation/alerts';
import { goBack } from '@/foundation/links/goBack';
import { useOneAtATime } from '@/foundation/timing/useOneAtATime';
import { useI18n } from '@/i18n/engine';
import { refresh } from '@/messaging/list/chatList';
import { enqueue } from '@/messaging/outbox/outbox';
import type { Copy } from './copies';

/** The chats that are ticked, at most so many, and the way to send copies to them. */
export function useForwarding(most: number) {
  const { t } = useI18n();
  const { busy, run } = useOneAtATime();
  const [chosen, setChosen] = useState<readonly string[]>([]);

  const choose = (conv: string) => {
    if (chosen.includes(conv)) setChosen(chosen.filter((other) => other !== conv));
    else if (chosen.length < most) setChosen([...chosen, conv]);
    else showAlert('', most === 1 ? t.forwardManyLimit : t.forwardLimit);
  };

  /** `copies` makes those of all the chats. Without any, nothing happens. */
  const send = (copies: (chats: readonly string[]) => Copy[] | Promise<Copy[]>) =>
    run(async () => {
      const all = await copies(chosen);
      if (!all.length) return;
      let failed = 0;
      for (const { message, options } of all) {
        await enqueue(message, options).catch(() => {
          failed += 1;
        });
      }
      refresh();
      if (failed) showAlert('', t.forwardSomeFailed);
      // Back to it when it is the chat from which the messages come.
      if (chosen.length === 1) router.dismissTo(`/chat/${chosen[0]}` as Href);
      else goBack();
    });

  return { chosen, choose, busy, send };
}
