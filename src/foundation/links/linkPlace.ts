/**
 * Which screen a link opens that people share. Most screens trust their parameters, because only this app fills them; so no
 * other address from outside leads anywhere.
 */
import { isLinkPath } from './linkForms';
import { SITE_PATTERN } from './links';

const ADDRESS = new RegExp(`^(?:ruzuvavi://|${SITE_PATTERN}(?=/)|(?=/))/*([^?#]*)(?:\\?([^#]*))?`, 'i');
/** A product, and the key of what is locked. */
const PARAMETER = /^[pk]=/;

/** People type these into the browser: to link that computer, and to join the team. Neither takes parameters. */
const TYPED = ['/link', '/admin'];

/** The path inside the app; undefined for what is no link. */
export function placeOf(address: string): string | undefined {
  const [, place = '', query = ''] = ADDRESS.exec(address.trim()) ?? [];
  if (!isLinkPath(`/${place}`)) return undefined;
  const parameters = query.split('&').filter((one) => PARAMETER.test(one));
  return `/${place}${parameters.length ? `?${parameters.join('&')}` : ''}`;
}

/** Where the browser begins with an address that was typed, or opened from outside. */
export function firstPlaceOf(address: string): string {
  const path = address.replace(/\?.*/, '');
  return TYPED.includes(path) ? path : (placeOf(address) ?? '/');
}
