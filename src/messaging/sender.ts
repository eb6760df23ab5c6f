/** For whom this device may write now. */

import { supabase } from '@/foundation/backend/backend';
import { withTimeout } from '@/foundation/errors';
import { activeUid } from '@/foundation/stores/account';
import { myRing } from '@/keys/ringStore';
import { currentOwner } from './outbox/outboxRules';

const SESSION_MS = 10_000;

/** The account whose messages are shown and made now. */
export const ownerNow = (): string | null => currentOwner(activeUid(), myRing()?.userId);

/** Whether this user's messages may be sent now: the keys in memory and the active account must be theirs. */
export const isRunningUser = (uid: string | undefined): uid is string =>
  !!uid && myRing()?.userId === uid && (activeUid() ?? uid) === uid;

/** Whom the backend takes for the sender. Rejects while that can't be told. */
export async function signedInUser(): Promise<string | undefined> {
  const { data } = await withTimeout(supabase.auth.getSession(), SESSION_MS);
  return data.session?.user.id;
}
