/** One payment, order or escrow as a screen shows it: read when it is first needed, then followed live. */
import { useCallback, useEffect, useEffectEvent, useRef, useState } from 'react';
import { onActiveUid } from '@/foundation/stores/account';
import { onNetworkBack } from '@/foundation/timing/networkBack';
import { type MoneyTable, watchRow } from './liveRows';

const AGAIN_MS = 15_000;
const SOON_MS = 2500;

/** A chat shows many at a time, and each row anew when it scrolls back into sight. */
const known: Record<MoneyTable, Map<string, object | null>> = {
  payments: new Map(),
  orders: new Map(),
  escrows: new Map(),
};
onActiveUid(() => {
  for (const rows of Object.values(known)) rows.clear();
});

/**
 * Undefined until it is known, null when there is none that this user may see. A failed read changes nothing and is tried
 * again. The second reads it again at once. A row that `hasEnded` is known for good.
 */
export function useLiveRow<Row extends object>(
  table: MoneyTable,
  id: string,
  read: (id: string) => Promise<Row | null>,
  conv?: string | null,
  hasEnded?: (row: Row) => boolean,
): [row: Row | null | undefined, readAgain: () => Promise<void>] {
  const [row, setRow] = useState(() => known[table].get(id) as Row | null | undefined);
  const reads = useRef(0);

  const load = useCallback(async () => {
    reads.current += 1;
    const mine = reads.current;
    const news = await read(id);
    // Whatever was told meanwhile is newer.
    if (mine !== reads.current) return;
    // Rows are never deleted, but a session that has ended finds none.
    if (!news && known[table].get(id)) return;
    known[table].set(id, news);
    setRow(news);
  }, [table, id, read]);

  useEffect(() => {
    const held = known[table].get(id) as Row | null | undefined;
    if (held && hasEnded?.(held)) return;
    let again: ReturnType<typeof setTimeout>;
    let isOver = false;
    const tryLoad = () => {
      clearTimeout(again);
      load().catch(() => {
        if (!isOver) again = setTimeout(tryLoad, AGAIN_MS);
      });
    };
    const stops = [
      watchRow(
        table,
        id,
        (news) => {
          const before = known[table].get(id);
          if (!news || !before) return tryLoad();
          reads.current += 1;
          // Long values that did not change are left out, such as the many lines of an order.
          const now = { ...before, ...news };
          known[table].set(id, now);
          setRow(now as Row);
        },
        conv,
      ),
      onNetworkBack(tryLoad),
    ];
    tryLoad();
    return () => {
      isOver = true;
      reads.current += 1;
      clearTimeout(again);
      for (const stop of stops) stop();
    };
  }, [table, id, conv, load, hasEnded]);
  return [row, load];
}

/**
 * Has the payment service move something on that is due, so many times at most. What it was told to do a moment ago is often
 * done in a moment.
 */
export function useNudge(isDue: boolean, times: number, ask: () => Promise<unknown>): void {
  const askNow = useEffectEvent(() => void ask().catch(() => {}));
  useEffect(() => {
    if (!isDue) return;
    let timer: ReturnType<typeof setTimeout>;
    const nudge = (nth: number) => {
      askNow();
      if (nth < times) timer = setTimeout(nudge, nth === 1 ? SOON_MS : AGAIN_MS, nth + 1);
    };
    nudge(1);
    return () => clearTimeout(timer);
  }, [isDue, times]);
}
