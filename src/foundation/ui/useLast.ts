import { useState } from 'react';

/** The last value that was one: a menu that closes still shows what it is about. */
export function useLast<T>(value: T | null): T | null {
  const [last, setLast] = useState(value);
  if (value !== null && value !== last) setLast(value);
  return value ?? last;
}
