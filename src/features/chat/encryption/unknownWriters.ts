import { useCallback, useMemo } from 'react';
import { unknownWriters } from '@/keys/newReaders';
import { ms } from '@/messaging/mergeMessages';
import type { Message } from '@/messaging/types';
import type { OpenChat } from '../state/chatState';
import { useSame } from '../state/useSame';
import { useFoundPeople } from './unnamedReaders';

/**
 * Who wrote these quoted or pinned messages of a group without ever having been a reader. The notice about a new reader stands where
 * they wrote, which may be far away, or nowhere.
 */
export function useUnknownWriters({ conv, nameOf }: OpenChat, messages: readonly Message[]): readonly string[] {
  // A long chat has many quotes, and renders often.
  const current = useMemo(
    () => messages.map(({ sender_id, created_at }) => ({ sender_id, at: ms(created_at) })),
    [messages],
  );
  const texts = useSame(current);
  const find = useCallback(() => unknownWriters(conv, texts, (id) => !!nameOf(id)), [conv, texts, nameOf]);
  return useFoundPeople(conv, texts.length ? find : undefined);
}
