/**
 * Tells what is on the screen when its payment, order or escrow changed. An open chat hears of its own on its own channel; one
 * more channel for all is open only while something is watched that no open chat hears of.
 */
import { type LiveChannel, openChannel, type RowFeed } from '@/messaging/live/liveChannel';
import type { RoomFeed } from '@/messaging/room/roomFeeds';

/** Each with the column by which its rows are told apart. */
const ROW_KEYS = { payments: 'id', orders: 'id', escrows: 'payment_id' } as const;
export type MoneyTable = keyof typeof ROW_KEYS;

interface Watcher {
  table: MoneyTable;
  key: string;
  conv?: string | null;
  /** Null: changes may have been missed, so the row must be read again. */
  onRow: (row: object | null) => void;
}

const watchers = new Set<Watcher>();
/** How many open rooms hear of the rows of each chat. */
const rooms = new Map<string, number>();
let channel: LiveChannel | undefined;

/** Every room hears of all escrows of the user. */
const isHeard = ({ table, conv }: Watcher) => (table === 'escrows' ? rooms.size > 0 : !!conv && rooms.has(conv));

function tell(table: MoneyTable, row: object): void {
  const key = (row as Record<string, unknown>)[ROW_KEYS[table]];
  for (const watcher of [...watchers]) if (watcher.table === table && watcher.key === key) watcher.onRow(row);
}

function tellMissed(whom: (watcher: Watcher) => boolean): void {
  for (const watcher of [...watchers]) if (whom(watcher)) watcher.onRow(null);
}

/** Rows are never deleted, and of one that were, nothing but the key would be told. */
const feedOf = (table: MoneyTable, filter?: string): RowFeed => ({
  table,
  event: '*',
  ...(filter && { filter }),
  onRow: (row, gone) => !gone && tell(table, row),
});

function update(): void {
  const isNeeded = [...watchers].some((watcher) => !isHeard(watcher));
  if (isNeeded && !channel) {
    channel = openChannel('wallet-live', {
      rows: [feedOf('payments'), feedOf('orders'), feedOf('escrows')],
      onRowsFlow: () => tellMissed((watcher) => !isHeard(watcher)),
    });
  } else if (!isNeeded && channel) {
    channel.close();
    channel = undefined;
  }
}

/** `conv`: the chat of a payment or an order. Returns the way to stop. */
export function watchRow(table: MoneyTable, key: string, onRow: Watcher['onRow'], conv?: string | null): () => void {
  const watcher: Watcher = { table, key, onRow, conv };
  watchers.add(watcher);
  update();
  return () => {
    watchers.delete(watcher);
    update();
  };
}

export const moneyFeed: RoomFeed = {
  rows: (conv, uid) => [
    feedOf('payments', `conversation_id=eq.${conv}`),
    feedOf('orders', `conversation_id=eq.${conv}`),
    feedOf('escrows', `buyer=eq.${uid}`),
    feedOf('escrows', `seller=eq.${uid}`),
  ],
  onRowsFlow: (conv) => tellMissed((watcher) => watcher.table === 'escrows' || watcher.conv === conv),
  opened(conv) {
    rooms.set(conv, (rooms.get(conv) ?? 0) + 1);
    update();
    return () => {
      const left = rooms.get(conv)! - 1;
      if (left) rooms.set(conv, left);
      else rooms.delete(conv);
      update();
    };
  },
};
