import { useEffect, useState } from 'react';
import { logFailure } from '@/foundation/errors';
import { hasRunningCall } from '@/messaging/chatService';
import { openChannel } from '@/messaging/live/liveChannel';

/** Whether people of this chat are in a call that rang the user too. Without a chat it is false. */
export function useRunningCall(conv: string | null): boolean {
  const [running, setRunning] = useState<string | null>(null);
  useEffect(() => {
    if (!conv) return;
    let isOpen = true;
    const ask = async () => {
      try {
        const isRunning = await hasRunningCall(conv);
        if (isOpen) setRunning(isRunning ? conv : null);
      } catch (error) {
        logFailure('Looking for a running call', error);
      }
    };
    const channel = openChannel(`running-call-${conv}`, {
      rows: [{ table: 'calls', event: 'UPDATE', filter: `conversation_id=eq.${conv}`, onRow: ask }],
      onRowsFlow: ask,
    });
    return () => {
      isOpen = false;
      channel.close();
    };
  }, [conv]);
  return !!conv && running === conv;
}
