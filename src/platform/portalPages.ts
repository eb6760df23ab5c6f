/**
 * Captive portals, as in hotels, answer every request with 200 and a page of their own. Nothing that the app requests
 * is such a page, except for documents that somebody sent.
 */
const isPageWanted = (url: string) => /\.html?(\?|$)/i.test(url);

export const isPortalPage = ({ ok, headers }: Response, asked: string): boolean =>
  ok && !!headers.get('content-type')?.includes('text/html') && !isPageWanted(asked);

/** For downloads that don't tell the type of the file. */
export const beginsLikePortalPage = (start: Uint8Array, asked: string): boolean =>
  /^\s*<(!doctype html|html)/i.test(String.fromCharCode(...start)) && !isPageWanted(asked);
