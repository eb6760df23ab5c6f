import { type Href, router, useFocusEffect } from 'expo-router';
import { useCallback } from 'react';

/**
 * Like `Redirect`, but returns to the screen if it is already open below this one. Waits while a call covers this
 * screen: replacing the call's screen would end the call.
 */
export function DismissTo({ href }: { href: Href }) {
  useFocusEffect(useCallback(() => router.dismissTo(href), [href]));
  return null;
}
