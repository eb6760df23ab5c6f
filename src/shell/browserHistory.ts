/**
 * The router's pages in the browser's history; metro.config.js puts this file in the place of the router's own one. That
 * one loses its place when somebody uses the browser's Back: it then notes the next tab in the wrong entry, and the
 * next Back shows a page that was already left. This one asks the browser each time.
 */
import { newId } from '@/foundation/text/ids';
import { MAX_MOVE_MS } from '@/platform/browserMoves';

interface Page {
  path: string;
  /** What the router shows there. */
  state: object;
}

export function createMemoryHistory() {
  let entries: (Page & { id: string })[] = [];
  /** The move that the router is waiting for. */
  let move: { isOutdated: boolean } | undefined;

  const shownId = (): string | undefined => window.history.state?.id;
  const placeOf = (id?: string) => entries.findIndex((entry) => entry.id === id);
  /** The first entry for pages that the router doesn't know. */
  const place = () => Math.max(placeOf(shownId()), 0);
  const outdateMove = () => {
    if (move) move.isOutdated = true;
  };

  return {
    get index() {
      return place();
    },
    get: (index: number) => entries[index],
    backIndex: ({ path }: Pick<Page, 'path'>) =>
      entries.slice(0, place()).findLastIndex((entry) => entry.path === path),

    push({ path, state }: Page): void {
      outdateMove();
      const id = newId();
      entries = [...entries.slice(0, place() + 1), { id, path, state }];
      window.history.pushState({ id }, '', path);
    },

    replace({ path, state }: Page): void {
      outdateMove();
      const id = shownId() ?? newId();
      const at = placeOf(id);
      // The router leaves out what follows the "#" of the address that was opened.
      const withHash = path.includes('#') ? path : path + window.location.hash;
      const isSame = entries[at]?.path === path;
      if (at < 0) entries = [{ id, path: withHash, state }];
      else entries[at] = { id, path, state };
      window.history.replaceState({ id }, '', at < 0 || isSame ? withHash : path);
    },

    /** Goes no further than the router's own entries, so never out of the app. */
    go(by: number): Promise<void> | undefined {
      outdateMove();
      const from = place();
      // Browsers drop the first entries of a long history.
      const kept = window.navigation?.currentEntry?.index ?? from;
      const to = Math.min(Math.max(from + by, from - kept, 0), entries.length - 1);
      if (to === from) return undefined;
      return new Promise((resolve, reject) => {
        const own = { isOutdated: false };
        move = own;
        const end = () => {
          clearTimeout(timer);
          window.removeEventListener('popstate', end);
          if (move === own) move = undefined;
          // Chrome's tab keeps the title of the page that was left unless it changes once more.
          const { title } = document;
          document.title = '';
          document.title = title;
          if (own.isOutdated) reject(new Error('The router has moved on'));
          else resolve();
        };
        const timer = setTimeout(end, MAX_MOVE_MS);
        window.addEventListener('popstate', end);
        window.history.go(to - from);
      });
    },

    /** Reports moves by the user, not those by `go`. */
    listen(listener: () => void): () => void {
      const follow = () => {
        if (!move) listener();
      };
      window.addEventListener('popstate', follow);
      return () => window.removeEventListener('popstate', follow);
    },
  };
}
