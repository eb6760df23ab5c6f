import { useCallback, useEffect, useRef, useState } from 'react';
import { onNetworkBack } from '@/foundation/timing/networkBack';
import { type SharedKind, sharedMessages } from '@/messaging/messageService';
import type { IsoTime, Message } from '@/messaging/types';

/** The messages that were shared in a chat, loaded page by page. Another chat or tab needs a new component. */
export function useShared(conv: string, tab: SharedKind) {
  const [messages, setMessages] = useState<readonly Message[]>();
  const [failed, setFailed] = useState(false);
  const next = useRef<{ before?: IsoTime | null; isLoading?: boolean }>({});

  const loadMore = useCallback(async () => {
    const { before, isLoading } = next.current;
    if (isLoading || before === null) return;
    next.current.isLoading = true;
    setFailed(false);
    try {
      const page = await sharedMessages(conv, tab, before);
      next.current.before = page.before;
      setMessages((old = []) => [...old, ...page.messages]);
    } catch {
      setFailed(true);
    }
    next.current.isLoading = false;
  }, [conv, tab]);

  useEffect(() => void loadMore(), [loadMore]);
  useEffect(() => (failed ? onNetworkBack(loadMore) : undefined), [failed, loadMore]);
  // A page of messages may contain no link at all. The list then has nothing to scroll and would never load the next one.
  const isShort = !!messages && messages.length < 20;
  // biome-ignore lint/correctness/useExhaustiveDependencies: after each page
  useEffect(() => {
    if (isShort && !failed) loadMore();
  }, [messages, isShort, failed, loadMore]);
  return { messages, failed, loadMore };
}
