import { usePathname } from 'expo-router';
import { useEffect } from 'react';
import { noteOpened } from '@/foundation/stores/attempts';

/** Tells which pages the user has opened, so that what was created there is known to exist. */
export function OpenedPages() {
  const path = usePathname();
  useEffect(() => noteOpened(path), [path]);
  return null;
}
