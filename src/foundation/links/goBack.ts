import { type Href, router } from 'expo-router';

/** What back buttons do. A screen that a link or a notification opened has nothing below it. */
export function goBack(): void {
  if (router.canGoBack()) router.back();
  else router.replace('/chats');
}

/** For a screen that must not be left by going back: whatever lay below would be one press away. */
export function openAlone(path: Href): void {
  if (router.canDismiss()) router.dismissAll();
  router.replace(path);
}
