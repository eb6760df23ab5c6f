/** The account for which this device can send messages. */

import { supabase } from '@/foundation/backend/backend';
import { withTimeout } from '@/foundation/errors';
import { activeUid } from '@/foundation/stores/account';
import { myRing } from '@/keys/ringStore';
import { currentOwner } from './outbox/outboxRules';

const SESSION_MS = 10_000;

/**
 * The account whose messages the screens show and create. Null when signed out, and while the loaded keys belong to
 * another account.
 */
export const ownerNow = (): string | null => currentOwner(activeUid(), myRing()?.userId);

/** Whether this user's messages may be sent now: the keys in memory and the active account must be theirs. */
export const isRunningUser = (uid: string | undefined): uid is string =>
  !!uid && myRing()?.userId === uid && (activeUid() ?? uid) === uid;

/** The user whom the backend takes for the sender. Rejects when the session can't be read. */
export async function signedInUser(): Promise<string | undefined> {
  const { data } = await withTimeout(supabase.auth.getSession(), SESSION_MS);
  return data.session?.user.id;
}
