import { router } from 'expo-router';
import { linkPathOf } from '@/foundation/links/linkPlace';
import { openPage } from './openPage';

/** Opens links to this app, such as group invites, directly instead of through the website. */
export function openLink(url: string): void {
  const place = linkPathOf(url);
  if (place) router.push(place);
  else openPage(url);
}
