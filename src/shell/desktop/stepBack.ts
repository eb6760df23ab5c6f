import { router } from 'expo-router';

/** What the escape key does where nothing is open; the phone has no such key. */
export function stepBack(): void {
  if (router.canDismiss()) router.back();
}
