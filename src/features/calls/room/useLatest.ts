import { type RefObject, useLayoutEffect, useRef } from 'react';

/** For timers and listeners that outlive a render and must not act on old values. */
export function useLatest<T>(value: T): RefObject<T> {
  const latest = useRef(value);
  useLayoutEffect(() => {
    latest.current = value;
  });
  return latest;
}
