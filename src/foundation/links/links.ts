/** Creates the links that people share, and parses scanned or typed ones. */
import { deployment } from '../backend/deployment';
import { SITE, SUPABASE_URL, WEB_ADDRESS } from '../backend/settings';

export const inviteLink = (code: string) => `${SITE}/j/${code}`;
export const personLink = (phone: string) => `${SITE}/u/${phone.replace(/\D/g, '')}`;
export const usernameLink = (name: string) => `${SITE}/u/@${name}`;
export const channelLink = (id: string) => `${SITE}/c/${id}`;
/** A shop is identified by its owner. */
export const shopLink = (owner: string) => `${SITE}/s/${owner}`;
export const productLink = (shop: string, product: string) => `${SITE}/p/${shop}/${product}`;
export const referralLink = (code: string) => `${SITE}/i/${code}`;

/**
 * A link to a screen of the app that the web site doesn't show. The key of encrypted content follows "#" in a link for
 * browsers, which never send that part to the server.
 */
export function appLink(path: string, key?: string | null): string {
  const mark = deployment.linkStart.startsWith(APP) ? '?' : '#';
  return `${deployment.linkStart}${path}${key ? `${mark}k=${encodeURIComponent(key)}` : ''}`;
}

type LinkTarget =
  | { kind: 'join'; code: string }
  | { kind: 'channel'; id: string }
  | { kind: 'shop'; id: string; product?: string }
  /** A phone number after "+", or a username after "@". */
  | { kind: 'person'; phone: string };

const APP = 'ruzuvavi://';
/**
 * Links that were shared on a phone lead to the site, those from a browser to the address of its page, which may be the
 * backend's own. On one computer, several accounts use it under names such as "two.localhost".
 */
const HOSTS = [SITE, WEB_ADDRESS, SUPABASE_URL, 'https://ruzuvavi.app'].map((address) =>
  address
    .replace(/^https?:\/\//, '')
    .replace(/[^\w]/g, '\\$&')
    .replace(/^(.+\.)?(?=localhost\b)/, '(?:[\\w-]+\\.)?'),
);
/** The web site's addresses as a pattern, for http and https, with or without "www.". */
export const SITE_PATTERN = `https?://(?:www\\.)?(?:${[...new Set(HOSTS)].join('|')})`;
const WEB = `${SITE_PATTERN}/`;
const ID = '([0-9a-fA-F-]{36})';
const starts = (pattern: string) => new RegExp(`^(?:${pattern})`);

const JOIN = [/\/join\/([A-Za-z0-9]{6,20})/, starts(`${WEB}j/([A-Za-z0-9]{6,20})`), /^([A-Za-z0-9]{12})$/];
const CHANNEL = starts(`(?:${APP}channel/|${WEB}c/)${ID}`);
const SHOP = starts(`(?:${APP}shop/|${WEB}[sp]/)${ID}`);
const PRODUCT = [starts(`${APP}shop/${ID}\\?p=${ID}`), starts(`${WEB}p/${ID}/${ID}`)];
const USERNAME = starts(`(?:${APP}|${WEB})u/(@[A-Za-z][A-Za-z0-9_.]{3,29})`);
const NUMBER = starts(`(?:${APP}|${WEB})u/\\+?([0-9]{6,16})`);

export function parseLink(text: string): LinkTarget | undefined {
  const link = text.trim();
  const first = (...patterns: RegExp[]) => {
    for (const pattern of patterns) {
      const match = pattern.exec(link);
      if (match) return match;
    }
  };

  const code = first(...JOIN)?.[1];
  if (code) return { kind: 'join', code };

  const channel = first(CHANNEL)?.[1];
  if (channel) return { kind: 'channel', id: channel.toLowerCase() };

  const shop = first(SHOP)?.[1];
  if (shop) {
    const product = first(...PRODUCT)?.[2];
    return { kind: 'shop', id: shop.toLowerCase(), ...(product && { product: product.toLowerCase() }) };
  }

  const username = first(USERNAME)?.[1];
  if (username) return { kind: 'person', phone: username };
  const number = first(NUMBER)?.[1];
  if (number) return { kind: 'person', phone: `+${number}` };
}
