/**
 * Finds the screen for a shared link. Other outside addresses open none, because most screens trust their parameters.
 */
import { isLinkPath } from './linkForms';
import { SITE_PATTERN } from './links';
import type { Path } from './path';

const ADDRESS = new RegExp(`^(?:ruzuvavi://|${SITE_PATTERN}(?=/)|(?=/))/*([^?#]*)(?:\\?([^#]*))?(?:#(.*))?`, 'i');
/** A product, and the key of encrypted content. */
const PARAMETER = /^[pk]=/;

/** Users type these paths into a browser to link that computer or to join the team. They take no parameters. */
const TYPED = ['/link', '/admin'];

/** The path inside the app, or undefined if the address is no shared link. */
export function linkPathOf(address: string): Path | undefined {
  const [, place = '', query = '', hidden = ''] = ADDRESS.exec(address.trim()) ?? [];
  if (!isLinkPath(`/${place}`)) return undefined;
  const parameters = [...query.split('&'), ...hidden.split('&')].filter((one) => PARAMETER.test(one));
  return `/${place}${parameters.length ? `?${parameters.join('&')}` : ''}` as Path;
}

/** The first screen in a browser, for an address that was typed or opened from outside. */
export function startPathOf(address: string): string {
  const path = address.replace(/[?#].*/, '');
  return TYPED.includes(path) ? path : (linkPathOf(address) ?? '/');
}
