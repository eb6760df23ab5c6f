/** Locks a chat. The web app has no button for this, because browsers can't ask for a fingerprint. */
import { flushPrefs } from '@/foundation/stores/prefs';
import { setChatLocked } from '@/keys/lockedChats';
import { secureItems } from '@/platform/secureItems';

export async function lockChat(conv: string): Promise<void> {
  await secureItems.open();
  setChatLocked(conv, true);
  flushPrefs();
  await secureItems.keep('ruzuvavi.written', '1');
}
