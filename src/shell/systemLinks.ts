/**
 * What an address opens that comes from another app or page. Most screens trust their parameters, because only this app fills
 * them; so nothing but the links that people share leads anywhere.
 */
import { rememberLink } from '@/foundation/links/deferredLink';
import { SITE_PATTERN } from '@/foundation/links/links';
import { pinDue } from '@/session/pinDue';
import { isLinkPath } from './linkForms';

const ADDRESS = new RegExp(`^(?:ruzuvavi://|${SITE_PATTERN}(?=/)|(?=/))/*([^?#]*)(?:\\?([^#]*))?`, 'i');
/** A product, and the key of what is locked. */
const PARAMETER = /^[pk]=/;

/** The path inside the app; undefined for what is no link. */
export function placeOf(address: string): string | undefined {
  const [, place = '', query = ''] = ADDRESS.exec(address.trim()) ?? [];
  if (!isLinkPath(`/${place}`)) return undefined;
  const parameters = query.split('&').filter((one) => PARAMETER.test(one));
  return `/${place}${parameters.length ? `?${parameters.join('&')}` : ''}`;
}

/** Asked by the router for each address that the system hands to the app; with an empty answer it stays where it is. */
export function redirectSystemPath({ path: address, initial }: { path: string; initial: boolean }): string {
  const place = placeOf(address);
  if (initial) return place ?? '/';
  if (!place || !pinDue()) return place ?? '';
  rememberLink(place);
  return '';
}
