import { useFocusEffect } from 'expo-router';
import { useCallback, useEffect, useRef, useState } from 'react';
import { onNetworkBack } from './networkBack';

export interface Loaded<T> {
  /** Undefined until the first answer comes. */
  value: T | undefined;
  /** The last attempt failed; an earlier value stays. */
  failed: boolean;
  /** Why it failed, for whom that helps. */
  error: unknown;
  load: () => Promise<void>;
  /** Shows what the user did before the backend has confirmed it. */
  change: (next: (old: T | undefined) => T | undefined) => void;
}

/**
 * What a screen shows of the backend. It is loaded each time the screen comes to the front, when `ask` has become another
 * function, and when the network is back after a failure.
 */
export function useLoaded<T>(ask: () => Promise<T>, first?: T): Loaded<T> {
  const [value, setValue] = useState(first);
  const [problem, setProblem] = useState<{ error: unknown } | null>(null);
  const failed = problem !== null;
  const loads = useRef(0);
  const changes = useRef(0);

  const load = useCallback(async () => {
    loads.current += 1;
    const mine = loads.current;
    const isLatest = () => mine === loads.current;
    setProblem(null);
    try {
      let known: number;
      let news: T;
      do {
        known = changes.current;
        news = await ask();
        // An answer that knows nothing of what the user did meanwhile would take it back.
      } while (isLatest() && known !== changes.current);
      if (isLatest()) setValue(news);
    } catch (error) {
      if (isLatest()) setProblem({ error });
    }
  }, [ask]);
  const change = useCallback((next: (old: T | undefined) => T | undefined) => {
    changes.current += 1;
    setValue(next);
  }, []);

  useFocusEffect(
    useCallback(() => {
      load();
    }, [load]),
  );
  useEffect(() => (failed ? onNetworkBack(load) : undefined), [failed, load]);
  return { value, failed, error: problem?.error, load, change };
}
