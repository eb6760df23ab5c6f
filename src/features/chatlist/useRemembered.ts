import { useLayoutEffect, useRef } from 'react';
import { besideList } from '@/messaging/list/openChat';
import { tabMemory } from '@/platform/tabMemory';
import { useSession } from '@/session/SessionProvider';
import { session } from '@/session/sessionState';

const NAME = 'openChat';

/** Reopens the chat beside the list after a page reload, but only for the same account. */
export function useRemembered(isWide: boolean): void {
  const uid = useSession().user?.id;
  const wasWide = useRef(isWide);
  useLayoutEffect(() => {
    const held = tabMemory.read(NAME);
    const { owner, id } = held ? JSON.parse(held) : {};
    if (id && wasWide.current && owner === uid && !besideList.get()) besideList.set({ id });
    const release = besideList.subscribe(() => {
      const open = besideList.get();
      tabMemory.write(NAME, open && JSON.stringify({ owner: uid, id: open.id }));
    });
    return () => {
      // The router can rebuild this screen while it goes back to it, and the chat must then open again.
      release();
      besideList.set(null);
      if (session.get().accountId !== uid) tabMemory.write(NAME, null);
    };
  }, [uid]);
}
