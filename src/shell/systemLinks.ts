import { rememberLink } from '@/foundation/links/deferredLink';
import { linkPathOf } from '@/foundation/links/linkPlace';
import { pinDue } from '@/session/pinDue';

/**
 * The router calls this for each address that the system passes to the app. An empty result keeps the current screen.
 */
export function redirectSystemPath({ path: address, initial }: { path: string; initial: boolean }): string {
  const place = linkPathOf(address);
  if (initial) return place ?? '/';
  if (!place || !pinDue()) return place ?? '';
  rememberLink(place);
  return '';
}
