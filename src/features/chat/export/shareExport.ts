import { attempt } from '@/foundation/alerts';
import { previewOf } from '@/messages/previews';
import type { Message } from '@/messaging/types';
import type { OpenChat } from '../state/chatState';
import { exportChat } from './exportChat';

let isRunning = false;

/** A long export takes time while the menu stays usable, so a second tap is ignored. */
export async function shareExport({ conv, title, myId, senderName, t, lang }: OpenChat): Promise<void> {
  if (isRunning) return;
  isRunning = true;
  const preview = (message: Message) => previewOf(message, t, lang);
  await attempt(t, () => exportChat({ conv, title, myId, nameOf: senderName, t, preview }));
  isRunning = false;
}
