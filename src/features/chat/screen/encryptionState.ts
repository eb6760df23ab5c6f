import { startTransition, useEffect, useState } from 'react';
import { useKeyChangedAt } from '@/keys/keyRing';
import { canLockChat } from '@/keys/publicKeys';
import type { ChatMember } from '@/messaging/types';

export interface EncryptionState {
  /** Whether messages to all members can be encrypted; null while that is unknown. */
  canEncrypt: boolean | null;
  /** Whether the other person's keys changed lately, so that somebody else might be impersonating them. */
  keyChanged: boolean;
}

const WEEK_MS = 604_800_000;
/**
 * Members may get their keys while the chat is open, so the check is repeated after these delays. The last one repeats.
 */
const RETRY_AFTER_MS = [30_000, 120_000, 600_000];

export function useEncryptionState(
  conv: string,
  members: readonly ChatMember[],
  partnerId: string | undefined,
  isActive: boolean,
): EncryptionState {
  const [canEncrypt, setCanLock] = useState<boolean | null>(null);
  const changedAt = useKeyChangedAt(partnerId);

  const memberIds = members
    .map(({ id }) => id)
    .sort()
    .join();
  // biome-ignore lint/correctness/useExhaustiveDependencies: other members may have no keys
  useEffect(() => {
    let isCurrent = true;
    canLockChat(conv).then(
      // The answer is usually known at once, but the messages should render first.
      (can) => isCurrent && can !== null && startTransition(() => setCanLock(can)),
      () => {},
    );
    return () => {
      isCurrent = false;
    };
  }, [conv, memberIds]);

  const mustRetry = canEncrypt !== true && isActive;
  useEffect(() => {
    if (!mustRetry) return;
    let timer: ReturnType<typeof setTimeout>;
    let isCurrent = true;
    const wait = (tries: number) => {
      timer = setTimeout(
        async () => {
          const can = await canLockChat(conv, true).catch(() => null);
          if (!isCurrent) return;
          if (can !== null) setCanLock(can);
          if (!can) wait(tries + 1);
        },
        RETRY_AFTER_MS[Math.min(tries, RETRY_AFTER_MS.length - 1)],
      );
    };
    wait(0);
    return () => {
      isCurrent = false;
      clearTimeout(timer);
    };
  }, [conv, mustRetry]);

  return { canEncrypt, keyChanged: changedAt !== null && Date.now() - changedAt < WEEK_MS };
}
