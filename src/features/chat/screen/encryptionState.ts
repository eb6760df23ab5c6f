import { startTransition, useEffect, useState } from 'react';
import { canLockChat, isKnownPrivate, notePrivate } from '@/keys/chatReaders';
import { useKeyChange } from '@/keys/keyRing';
import { SUPPORT } from '@/keys/supportKey';
import type { ChatKind, ChatMember } from '@/messaging/types';

export interface EncryptionState {
  /** Whether messages to all members can be encrypted; null while that is unknown. */
  canEncrypt: boolean | null;
  /** Whether unencrypted messages are marked. True even while the backend names no keys, if the chat ever was encrypted. */
  marksExposed: boolean;
  /** The member whose keys changed lately, so that somebody else might be impersonating them. */
  changedMember: ChatMember | undefined;
  /** The key with which the marketplace team reads chats with shops changed lately. */
  isTeamChanged: boolean;
}

const WEEK_MS = 604_800_000;
/**
 * Members may get their keys while the chat is open, so the check is repeated after these delays. The last one repeats.
 */
const RETRY_AFTER_MS = [30_000, 120_000, 600_000];

const TEAM = [SUPPORT];
const NOBODY: readonly string[] = [];

const isRecent = (change: { at: number } | null): change is { at: number } =>
  change !== null && Date.now() - change.at < WEEK_MS;

/** `kind`: that of the chat, once it is known. */
export function useEncryptionState(
  conv: string,
  members: readonly ChatMember[],
  kind: ChatKind | undefined,
  isActive: boolean,
): EncryptionState {
  const [canEncrypt, setCanLock] = useState<boolean | null>(null);
  const ids = members.map(({ id }) => id).sort();
  const memberIds = ids.join();
  const change = useKeyChange(ids);
  const teamChange = useKeyChange(kind === 'business' ? TEAM : NOBODY);
  const [privateChat, setPrivateChat] = useState('');
  const isPrivate = canEncrypt === true && (kind === 'direct' || kind === 'group');
  useEffect(() => {
    if (isPrivate) notePrivate(conv);
    isKnownPrivate(conv).then(
      (is) => is && startTransition(() => setPrivateChat(conv)),
      () => {},
    );
  }, [conv, isPrivate]);
  // Who joins an encrypted group doesn't change that, and the keys of a large one are long. Writing loads them anew.
  const unsure = canEncrypt === true ? '' : memberIds;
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
  }, [conv, unsure]);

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

  return {
    canEncrypt,
    marksExposed: isPrivate || privateChat === conv,
    changedMember: isRecent(change) ? members.find(({ id }) => id === change.userId) : undefined,
    isTeamChanged: isRecent(teamChange),
  };
}
