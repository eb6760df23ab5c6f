/** Opens a URL in a new tab, which gets no access to this one. */
export function openPage(url: string): void {
  window.open(url, '_blank', 'noopener,noreferrer');
}
