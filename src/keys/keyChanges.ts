/** Detects when a person's key differs from the last one seen: they have a new phone, or somebody impersonates them. */
import { useEffect, useState } from 'react';
import { logFailure } from '@/foundation/errors';
import { createListeners } from '@/foundation/stores/listeners';
import { keyValue } from '@/platform/keyValue';
import { myRing } from './ringStore';

const knownItem = (me: string) => `ruzuvavi.e2e.known.${me}`;
const changesItem = (me: string) => `${knownItem(me)}.changes`;

async function read<T>(item: string): Promise<Record<string, T>> {
  const text = await keyValue.getItem(item);
  try {
    return { ...JSON.parse(text ?? '{}') };
  } catch {
    return {};
  }
}

const write = (item: string, value: object) => keyValue.setItem(item, JSON.stringify(value));

const onChange = createListeners<[]>();

/** Runs changes one after the other, because each one reads, modifies and writes the same stored items. */
let last: Promise<void> = Promise.resolve();
function runInOrder(change: () => Promise<void>): Promise<void> {
  const done = last.then(change);
  last = done.catch(() => {});
  return done;
}

async function recordKeys(me: string, rows: readonly { user_id: string; kid: string }[]): Promise<void> {
  const known = await read<string>(knownItem(me));
  const news = rows.filter(({ user_id, kid }) => kid && user_id !== me && known[user_id] !== kid);
  if (!news.length) return;
  const changed = news.filter(({ user_id }) => known[user_id]);
  if (changed.length) {
    const times = changed.map(({ user_id }) => [user_id, Date.now()]);
    // Stored before the new key. In the other order, an app that ends in between would never report the change.
    await write(changesItem(me), { ...(await read<number>(changesItem(me))), ...Object.fromEntries(times) });
    onChange.emit();
  }
  await write(knownItem(me), { ...known, ...Object.fromEntries(news.map(({ user_id, kid }) => [user_id, kid])) });
}

/** Compares freshly loaded keys with those seen before, in the background. */
export function noteKeys(rows: readonly { user_id: string; kid: string }[]): void {
  const me = myRing()?.userId;
  if (me) runInOrder(() => recordKeys(me, rows)).catch((error) => logFailure('Comparing keys', error));
}

/**
 * Whether this device has ever seen a key of any of these people. The backend never removes keys, so one that is
 * missing now is being withheld.
 */
export async function hasSeenKeyOf(userIds: readonly string[]): Promise<boolean> {
  const me = myRing()?.userId;
  if (!me || !userIds.length) return false;
  await last;
  const known = await read<string>(knownItem(me));
  return userIds.some((userId) => known[userId]);
}

/** When this person's key last changed, in ms; null when it never did. */
export async function keyChangedAt(userId: string): Promise<number | null> {
  const me = myRing()?.userId;
  if (!me) return null;
  await last;
  const changes = await read<number>(changesItem(me)).catch((): Record<string, number> => ({}));
  return changes[userId] ?? null;
}

export async function dismissKeyChange(userId: string): Promise<void> {
  const me = myRing()?.userId;
  if (!me) return;
  await runInOrder(async () => {
    const { [userId]: seen, ...others } = await read<number>(changesItem(me));
    if (seen === undefined) return;
    await write(changesItem(me), others);
    onChange.emit();
  });
}

/**
 * `keyChangedAt` as a hook. It updates because keys may load while the chat is open, and because the user can dismiss
 * the notice.
 */
export function useKeyChangedAt(userId: string | undefined): number | null {
  const [seen, setSeen] = useState<{ userId: string; at: number | null }>();
  useEffect(() => {
    if (!userId) return;
    let isCurrent = true;
    const look = () => {
      keyChangedAt(userId).then(
        (at) => isCurrent && setSeen({ userId, at }),
        () => {},
      );
    };
    look();
    const stop = onChange.add(look);
    return () => {
      isCurrent = false;
      stop();
    };
  }, [userId]);
  return seen && seen.userId === userId ? seen.at : null;
}
