/** Publishes the account's public key. Without it, nobody can encrypt messages for this account. */
import { supabase } from '@/foundation/backend/backend';
import { logFailure } from '@/foundation/errors';
import { keyValue } from '@/platform/keyValue';
import { currentKey, type KeyRing, watchSignIn } from './ringStore';

/** Storage key prefix of the last published key id and its time, per account. */
const MARKER = 'ruzuvavi.e2e.published.';
const REPUBLISH_AFTER_MS = 604_800_000;

/** `onlyIfChanged` skips a key that was already published within the last week. */
export async function publish(ring: KeyRing, onlyIfChanged = false): Promise<void> {
  const { signal, isOver } = watchSignIn(ring.userId);
  const { kid, pub } = currentKey(ring);
  const marker = MARKER + ring.userId;
  if (onlyIfChanged) {
    const [last, at] = ((await keyValue.getItem(marker).catch(() => null)) ?? '').split('|');
    if (last === kid && Math.abs(Date.now() - Number(at)) < REPUBLISH_AFTER_MS) return;
  }
  if (isOver()) return;
  const { error } = await supabase.rpc('publish_e2e_key', { key_id: kid, public_key: pub }).abortSignal(signal);
  if (error) throw error;
  if (!isOver()) await keyValue.setItem(marker, `${kid}|${Date.now()}`).catch(() => {});
}

/** `publish` that never rejects: the next start and the next message try again. */
export const tryToPublish = (ring: KeyRing, onlyIfChanged?: boolean): Promise<void> =>
  publish(ring, onlyIfChanged).catch((error) => logFailure('Publishing the key', error));

/** Makes the next sign-in publish again, because another device may have published its own key in between. */
export async function forgetPublished(): Promise<void> {
  const markers = (await keyValue.getAllKeys()).filter((key) => key.startsWith(MARKER));
  if (markers.length) await keyValue.multiRemove(markers);
}
