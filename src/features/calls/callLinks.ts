/** The key of the call travels in the link and never reaches the backend. */
export const callLinkUrl = (code: string, key?: string | null): string =>
  `ruzuvavi://l/${code}${key ? `?k=${encodeURIComponent(key)}` : ''}`;
