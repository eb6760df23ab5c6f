import { type Href, router } from 'expo-router';
import { placeOf } from '@/foundation/links/linkPlace';
import { openPage } from './openPage';

/** The app's own links, such as an invite to a group, need no detour over the web site. */
export function openLink(url: string): void {
  const place = placeOf(url);
  if (place) router.push(place as Href);
  else openPage(url);
}
