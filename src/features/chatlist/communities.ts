import { useFocusEffect } from 'expo-router';
import { useCallback } from 'react';
import { createStore } from '@/foundation/stores/store';
import { provided } from '@/shell/provided';

const FRESH_MS = 60_000;

const known = createStore({ uid: '', count: 0, at: 0 });

/** Call this after loading the communities, so that the chat list shows a new one at once. */
export const noteCommunities = (uid: string, count: number): void => known.set({ uid, count, at: Date.now() });

/** How many communities the user is in. Loads when the tab gets the focus, at most once a minute. */
export function useCommunityCount(uid: string): number {
  useFocusEffect(
    useCallback(() => {
      const last = known.get();
      if (!uid || (last.uid === uid && Date.now() - last.at < FRESH_MS)) return;
      provided.myCommunities?.().then(
        ({ length }) => noteCommunities(uid, length),
        () => {},
      );
    }, [uid]),
  );
  const last = known.use();
  return last.uid === uid ? last.count : 0;
}
