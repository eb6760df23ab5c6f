import { type Href, router } from 'expo-router';

/** The action of back buttons. Opens the chats if there is no screen below, as after a link or a notification. */
export function goBack(): void {
  if (router.canGoBack()) router.back();
  else router.replace('/chats');
}

/** Opens a screen with no other screen below it, so that the user can't leave it by going back. */
export function openWithoutBack(path: Href): void {
  if (router.canDismiss()) router.dismissAll();
  router.replace(path);
}
