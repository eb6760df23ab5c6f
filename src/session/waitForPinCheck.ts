import { activeUid } from '@/foundation/stores/account';
import { isPinOpen } from './pinDue';

const LOOK_MS = 300;

/** Waits until no PIN check is due. Resolves with false if the account has changed meanwhile. */
export async function waitForPinCheck(uid: string): Promise<boolean> {
  while (activeUid() === uid) {
    if (!isPinOpen()) return true;
    await new Promise((resolve) => setTimeout(resolve, LOOK_MS));
  }
  return false;
}
