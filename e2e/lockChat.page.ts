/** Locks a chat, which the browser does not offer: it could not ask who opens it. */
import { flushPrefs } from '@/foundation/stores/prefs';
import { setChatLocked } from '@/keys/lockedChats';
import { secureItems } from '@/platform/secureItems';

export async function lockChat(conv: string): Promise<void> {
  await secureItems.open();
  setChatLocked(conv, true);
  flushPrefs();
  await secureItems.keep('ruzuvavi.written', '1');
}
