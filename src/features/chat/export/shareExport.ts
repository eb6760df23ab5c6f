import { previewOf } from '@/bubbles/previews';
import { attempt, showAlert } from '@/foundation/alerts';
import { createStore } from '@/foundation/stores/store';
import { formatNumber } from '@/foundation/text/money';
import type { Message } from '@/messaging/types';
import type { OpenChat } from '../state/chatState';
import { exportChat, MOST_EXPORTED } from './exportChat';

/** The running export. A long chat takes a while to load. */
const running = createStore<{ conv: string; abort: AbortController } | null>(null);

export const useExport = () => running.use();

export function cancelExport(): void {
  running.get()?.abort.abort();
  running.set(null);
}

/** The menu stays usable during an export, so a second tap is ignored. */
export async function shareExport({ conv, title, myId, senderName, t, lang }: OpenChat): Promise<void> {
  if (running.get()) return;
  const own = { conv, abort: new AbortController() };
  running.set(own);
  const preview = (message: Message) => previewOf(message, t, lang);
  const { signal } = own.abort;
  await attempt(t, async () => {
    try {
      const count = await exportChat({ conv, title, myId, nameOf: senderName, t, lang, preview, signal });
      if (count >= MOST_EXPORTED) showAlert('', t.exportNewest(formatNumber(count, lang)));
    } catch (error) {
      if (!signal.aborted) throw error;
    }
  });
  running.set((now) => (now === own ? null : now));
}
