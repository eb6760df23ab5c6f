import { type ReactNode, useCallback, useRef, useState } from 'react';
import { useLoaded } from '@/foundation/timing/useLoaded';
import { useI18n } from '@/i18n/engine';
import type { IsoTime } from '@/messaging/types';
import type { Before } from '../service';
import { Btn, Empty, failureText, Muted, Spinner, say } from './parts';

interface Pages<Row> {
  /** The request that loaded these rows. Changes with the filter. */
  ask: (before: Before) => Promise<Row[]>;
  rows: Row[];
  more: boolean;
}

/**
 * A paged list, newest rows first. Memoize `ask` with `useCallback`: a new function means a new filter and reloads the
 * list. Late responses to an earlier filter or an earlier load are dropped. Omit `size` when one request returns the
 * whole list. A page may have more rows than `size`, because rows with the same time are never split between pages.
 */
export function usePages<Row extends { created_at: IsoTime }>(
  ask: (before: Before) => Promise<Row[]>,
  size = Number.POSITIVE_INFINITY,
) {
  const { t } = useI18n();
  /** How many rows the user has asked for. A reload keeps them all, and so the place in the list. */
  const wanted = useRef({ ask, count: 0 });
  const { value, error, failed, load, change } = useLoaded(
    useCallback(async (): Promise<Pages<Row>> => {
      if (wanted.current.ask !== ask) wanted.current = { ask, count: 0 };
      const rows: Row[] = [];
      let page: Row[];
      do {
        page = await ask(rows.at(-1)?.created_at ?? null);
        rows.push(...page);
      } while (page.length >= size && rows.length < wanted.current.count);
      return { ask, rows, more: page.length >= size };
    }, [ask, size]),
  );
  const [extending, setExtending] = useState<Pages<Row>>();
  const held = value?.ask === ask ? value : undefined;

  const loadMore = async () => {
    const last = held?.rows.at(-1);
    if (!held || !last) return;
    setExtending(held);
    try {
      const next = await ask(last.created_at);
      const rows = [...held.rows, ...next];
      wanted.current = { ask, count: rows.length };
      change((now) => (now === held ? { ask, rows, more: next.length >= size } : now));
    } catch (problem) {
      say(failureText(problem, t));
    }
    setExtending((now) => (now === held ? undefined : now));
  };
  return {
    rows: held?.rows,
    problem: failed ? failureText(error, t) : undefined,
    load,
    more: !!held?.more,
    extending: !!held && extending === held,
    loadMore,
  };
}

interface PagedListProps<Row> {
  pages: Pick<ReturnType<typeof usePages>, 'problem' | 'more' | 'extending' | 'loadMore'> & { rows: Row[] | undefined };
  children: (row: Row) => ReactNode;
}

/** The rows, or a spinner, an error or an empty state in their place. */
export function PagedList<Row>({ pages, children }: PagedListProps<Row>) {
  const { t } = useI18n();
  const { rows, problem, more, extending, loadMore } = pages;
  return (
    <>
      {problem !== undefined && <Muted>{problem}</Muted>}
      {!rows && problem === undefined && <Spinner />}
      {rows?.length === 0 && <Empty />}
      {rows?.map(children)}
      {more && <Btn kind="soft" label={t.admLoadMore} busy={extending} onPress={loadMore} />}
    </>
  );
}
