/** What a mini app shows, and where its page may go from there. */
import { BUILT_IN } from './pages';

/** A page of the app itself, or the address of a partner's. */
export type PageSource = { html: string } | { url: string };

const BUILT_IN_URL = 'builtin:';

/** Null: nothing that this version of the app can show. */
export function sourceOf(url: string): PageSource | null {
  if (url.startsWith(BUILT_IN_URL)) {
    const name = url.slice(BUILT_IN_URL.length);
    return Object.hasOwn(BUILT_IN, name) ? { html: BUILT_IN[name as keyof typeof BUILT_IN] } : null;
  }
  return parsed(url)?.protocol === 'https:' ? { url } : null;
}

function parsed(address: string): URL | null {
  try {
    return new URL(address);
  } catch {
    return null;
  }
}

/** Whether it leads on within the mini app, or is one to open outside of it. Anything else would reach into other apps. */
export function waysFrom(source: PageSource, address: string): 'inside' | 'outside' | 'nowhere' {
  if ('html' in source) return /^(about|data):/i.test(address) ? 'inside' : 'nowhere';
  const to = parsed(address);
  if (to?.protocol === 'https:' && to.host === new URL(source.url).host) return 'inside';
  return to && /^(https?|mailto|tel):$/.test(to.protocol) ? 'outside' : 'nowhere';
}
