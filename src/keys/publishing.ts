/** Tells the backend the account's public key, without which nobody can lock anything for it. */
import { supabase } from '@/foundation/backend/backend';
import { logFailure } from '@/foundation/errors';
import { keyValue } from '@/platform/keyValue';
import { currentKey, type KeyRing, watchSignIn } from './ringStore';

/** Holds the key id that was published last, and when. */
const MARKER = 'ruzuvavi.e2e.published.';
const AGAIN = 604_800_000;

/** With `onlyIfChanged`, a key that was published in the last week is left alone. */
export async function publish(ring: KeyRing, onlyIfChanged = false): Promise<void> {
  const { signal, isOver } = watchSignIn(ring.userId);
  const { kid, pub } = currentKey(ring);
  const marker = MARKER + ring.userId;
  if (onlyIfChanged) {
    const [last, at] = ((await keyValue.getItem(marker).catch(() => null)) ?? '').split('|');
    if (last === kid && Math.abs(Date.now() - Number(at)) < AGAIN) return;
  }
  if (isOver()) return;
  const { error } = await supabase.rpc('publish_e2e_key', { key_id: kid, public_key: pub }).abortSignal(signal);
  if (error) throw error;
  if (!isOver()) await keyValue.setItem(marker, `${kid}|${Date.now()}`).catch(() => {});
}

/** Without harm when it fails: the next start tries again, and so does the next message. */
export const tryToPublish = (ring: KeyRing, onlyIfChanged?: boolean): Promise<void> =>
  publish(ring, onlyIfChanged).catch((error) => logFailure('Publishing the key', error));

/** The next sign-in publishes again: another device may have done so in between. */
export async function forgetPublished(): Promise<void> {
  const markers = (await keyValue.getAllKeys()).filter((key) => key.startsWith(MARKER));
  if (markers.length) await keyValue.multiRemove(markers);
}
