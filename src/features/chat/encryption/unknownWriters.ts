import { useEffect, useState } from 'react';
import { logFailure } from '@/foundation/errors';
import { onNewReaders, unknownWriters } from '@/keys/newReaders';
import { ms } from '@/messaging/mergeMessages';
import type { Message } from '@/messaging/types';
import type { OpenChat } from '../state/chatState';
import { useSame } from '../state/useSame';

const NOBODY: readonly string[] = [];

/**
 * Who wrote these quoted or pinned messages of a group without ever having been a reader. The notice about a new reader stands where
 * they wrote, which may be far away, or nowhere.
 */
export function useUnknownWriters({ conv, nameOf }: OpenChat, messages: readonly Message[]): readonly string[] {
  const [found, setFound] = useState(NOBODY);
  const texts = useSame(messages.map(({ sender_id, created_at }) => ({ sender_id, at: ms(created_at) })));
  useEffect(() => {
    if (!texts.length) return;
    let isCurrent = true;
    const look = () =>
      unknownWriters(conv, texts, (id) => !!nameOf(id)).then(
        (ids) => isCurrent && setFound(ids.length ? ids : NOBODY),
        (error) => logFailure('Looking for unknown writers', error),
      );
    look();
    const stop = onNewReaders.add((chatId) => chatId === conv && look());
    return () => {
      isCurrent = false;
      stop();
    };
  }, [conv, texts, nameOf]);
  return useSame(found);
}
