/**
 * Which screen a link opens that people share. Most screens trust their parameters, because only this app fills them; so no
 * other address from outside leads anywhere.
 */
import { isLinkPath } from './linkForms';
import { SITE_PATTERN } from './links';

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
