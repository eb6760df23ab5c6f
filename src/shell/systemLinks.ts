import { rememberLink } from '@/foundation/links/deferredLink';
import { placeOf } from '@/foundation/links/linkPlace';
import { pinDue } from '@/session/pinDue';

/** Asked by the router for each address that the system hands to the app; with an empty answer it stays where it is. */
export function redirectSystemPath({ path: address, initial }: { path: string; initial: boolean }): string {
  const place = placeOf(address);
  if (initial) return place ?? '/';
  if (!place || !pinDue()) return place ?? '';
  rememberLink(place);
  return '';
}
