import { activeUid } from '@/foundation/stores/account';
import { pinDue } from './pinDue';

const LOOK_MS = 300;

/** Ends when no PIN is asked for any more; tells whether the account is still the same. */
export async function pinPassed(uid: string): Promise<boolean> {
  while (activeUid() === uid) {
    if (!pinDue()) return true;
    await new Promise((resolve) => setTimeout(resolve, LOOK_MS));
  }
  return false;
}
