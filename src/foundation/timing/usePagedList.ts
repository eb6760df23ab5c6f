import { useCallback, useRef, useState } from 'react';
import { useLoaded } from './useLoaded';
import { useOneAtATime } from './useOneAtATime';

/** Resolves to the rows that follow `known`. The first of them may be known, because the list can move meanwhile. */
type Ask<Row> = (known: readonly Row[]) => Promise<readonly Row[]>;

interface Pages<Row> {
  /** The request that loaded these rows. Changes with the filter. */
  ask: Ask<Row>;
  all: readonly Row[];
  hasMore: boolean;
}

/**
 * A list that the backend returns in pages of `size` rows. Loading again, such as when the user comes back from the
 * screen of a row, loads as many pages as before, so that the list doesn't shrink. Memoize `ask` with `useCallback`.
 */
export function usePagedList<Row extends { id: string }>(ask: Ask<Row>, size: number) {
  const shown = useRef({ ask, pages: 1 });
  const { value, failed, load, change } = useLoaded<Pages<Row>>(
    useCallback(async () => {
      if (shown.current.ask !== ask) shown.current = { ask, pages: 1 };
      let list: Pages<Row> = { ask, all: [], hasMore: true };
      for (let page = 0; list.hasMore && page < shown.current.pages; page += 1) {
        list = withPage(list, await ask(list.all), size);
      }
      return list;
    }, [ask, size]),
  );
  const { busy, run } = useOneAtATime();
  const [failedAt, setFailedAt] = useState<Pages<Row>>();

  const loadMore = () => {
    if (!value?.hasMore || value.ask !== ask) return;
    run(async () => {
      setFailedAt(undefined);
      const page = await ask(value.all).catch(() => null);
      if (!page) return setFailedAt(value);
      // The list may have been loaded again meanwhile.
      change((now) => {
        if (now?.ask !== ask || now.all.length !== value.all.length) return now;
        shown.current.pages += 1;
        return withPage(now, page, size);
      });
    });
  };
  return {
    /** Undefined until the first response, and when a new filter failed to load. */
    rows: failed && value?.ask !== ask ? undefined : value?.all,
    failed,
    load,
    /** Removes the rows until others are loaded. */
    clear: () => change(() => undefined),
    /** Removes a row before the backend confirms it. */
    remove: (id: string) => change((now) => now && { ...now, all: now.all.filter((row) => row.id !== id) }),
    loadMore,
    /** The next page is loading. */
    busy,
    /** The next page failed to load. */
    moreFailed: !!value && failedAt === value,
  };
}

function withPage<Row extends { id: string }>(list: Pages<Row>, page: readonly Row[], size: number): Pages<Row> {
  const known = new Set(list.all.map(({ id }) => id));
  return { ...list, all: [...list.all, ...page.filter(({ id }) => !known.has(id))], hasMore: page.length >= size };
}
