import { router } from 'expo-router';

/** The action of the Escape key when nothing is open. Phones have no such key. */
export function stepBack(): void {
  if (router.canDismiss()) router.back();
}
