/**
 * Owns the card of the first link in what is being written. It is fetched while somebody still writes, so that they see what
 * will travel with the message, can leave it out, and don't wait for it when they send.
 */
import { createStore, type Store } from '@/foundation/stores/store';
import { fetchPreview, firstUrl, type LinkPreview } from '@/messaging/linkPreview';
import type { TextPayload } from '../sending';
import type { Writing } from './writer';

interface SeenLink {
  url: string;
  /** Null until the page has answered, and when it tells nothing of itself. */
  card: LinkPreview | null;
  isLeftOut: boolean;
}

/** An address that is still being typed is no address yet. */
const TYPING_MS = 700;
/** Nobody waits for it, so a slow page may take longer than when a message is sent. */
const FETCH_MS = 6000;

export type LinkWatch = ReturnType<typeof createLinkWatch>;

/** `isOff`: what is being written now keeps the card that it has. */
export function createLinkWatch(writing: Store<Writing>, isOff: () => boolean) {
  const seen = createStore<SeenLink | null>(null);
  let timer: ReturnType<typeof setTimeout> | undefined;

  async function fetch(url: string) {
    const card = await fetchPreview(url, FETCH_MS);
    seen.set((now) => (now?.url === url ? { ...now, card } : now));
  }

  function look() {
    const url = isOff() ? null : firstUrl(writing.get().text);
    if (url === (seen.get()?.url ?? null)) return;
    clearTimeout(timer);
    seen.set(url ? { url, card: null, isLeftOut: false } : null);
    if (url) timer = setTimeout(fetch, TYPING_MS, url);
  }

  writing.subscribe(look);
  look();

  return {
    seen,
    leaveOut: () => seen.set((now) => now && { ...now, isLeftOut: true }),

    /** What the message takes along; nothing when the card is still to come. */
    taken(): Pick<TextPayload, 'link' | 'noPreview'> {
      const { card, isLeftOut } = seen.get() ?? {};
      if (isLeftOut) return { noPreview: true };
      return card ? { link: card } : {};
    },

    close: () => clearTimeout(timer),
  };
}
