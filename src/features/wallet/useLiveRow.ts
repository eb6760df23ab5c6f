/** A payment, order or escrow on the screen: loaded when first needed, then kept up to date live. */
import { useCallback, useEffect, useEffectEvent, useState } from 'react';
import { onActiveUid } from '@/foundation/stores/account';
import { LoadOrder } from '@/foundation/timing/loadOrder';
import { onNetworkBack } from '@/foundation/timing/networkBack';
import { type MoneyTable, watchRow } from './liveRows';

const RETRY_MS = 15_000;
const SECOND_POLL_MS = 2500;

/** Cache. A chat shows many of these rows, and mounts them again while the user scrolls. */
const cache: Record<MoneyTable, Map<string, object | null>> = {
  payments: new Map(),
  orders: new Map(),
  escrows: new Map(),
};
onActiveUid(() => {
  for (const rows of Object.values(cache)) rows.clear();
});

/** The row as last loaded, for code outside of components. */
export const knownRow = <Row extends object>(table: MoneyTable, id: string) =>
  cache[table].get(id) as Row | null | undefined;

/**
 * Undefined until loaded, null when the row does not exist or this user may not
 * read it. A failed request is retried and keeps the old value. The second value
 * loads the row again and resolves once it is up to date. A row that `hasEnded`
 * is final and is not loaded again.
 */
export function useLiveRow<Row extends object>(
  table: MoneyTable,
  id: string,
  read: (id: string) => Promise<Row | null>,
  conv?: string | null,
  hasEnded?: (row: Row) => boolean,
): [row: Row | null | undefined, readAgain: () => Promise<void>] {
  const [row, setRow] = useState(() => cache[table].get(id) as Row | null | undefined);
  const [order] = useState(() => new LoadOrder());

  const load = useCallback(async () => {
    const mine = order.begin();
    const news = await read(id);
    if (!order.show(mine)) return;
    // Rows are never deleted, so an empty result means that the session has ended.
    if (!news && cache[table].get(id)) return;
    cache[table].set(id, news);
    setRow(news);
  }, [table, id, read, order]);

  useEffect(() => {
    const held = cache[table].get(id) as Row | null | undefined;
    if (held && hasEnded?.(held)) return;
    let again: ReturnType<typeof setTimeout>;
    let isOver = false;
    const tryLoad = () => {
      clearTimeout(again);
      load().catch(() => {
        if (!isOver) again = setTimeout(tryLoad, RETRY_MS);
      });
    };
    const stops = [
      watchRow(
        table,
        id,
        (news) => {
          const before = cache[table].get(id);
          // The running load may return an older or a newer row than this update.
          if (!news || !before || order.isLoading) return tryLoad();
          // Live updates omit long values that did not change, such as the many lines of an order.
          const now = { ...before, ...news };
          cache[table].set(id, now);
          setRow(now as Row);
        },
        conv,
      ),
      onNetworkBack(tryLoad),
    ];
    tryLoad();
    return () => {
      isOver = true;
      order.dropRunning();
      clearTimeout(again);
      for (const stop of stops) stop();
    };
  }, [table, id, conv, load, hasEnded, order]);
  return [row, load];
}

/**
 * Calls the payment service while a payment is due to move on, at most `times` times. The second call comes soon,
 * because the service often needs only a moment.
 */
export function usePaymentPolling(isDue: boolean, times: number, ask: () => Promise<unknown>): void {
  const askNow = useEffectEvent(() => void ask().catch(() => {}));
  useEffect(() => {
    if (!isDue) return;
    let timer: ReturnType<typeof setTimeout>;
    const poll = (nth: number) => {
      askNow();
      if (nth < times) timer = setTimeout(poll, nth === 1 ? SECOND_POLL_MS : RETRY_MS, nth + 1);
    };
    poll(1);
    return () => clearTimeout(timer);
  }, [isDue, times]);
}
