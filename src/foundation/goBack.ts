import { router } from 'expo-router';

/** What back buttons do. A screen that a link or a notification opened has nothing below it. */
export function goBack(): void {
  if (router.canGoBack()) router.back();
  else router.replace('/chats');
}
