/**
 * An installed app can be newer than its backend. If the backend lacks some of the newer product columns, the app omits
 * them until it restarts, so that shops keep working.
 */
import { columnsOf } from '@/foundation/backend/columns';
import type { Product } from './products';

const NEWER_COLUMNS = {
  photos: ['photos', 'price_unit', 'location'],
  booking: ['section', 'duration'],
  attributes: ['options', 'attrs', 'sold_out'],
} as const satisfies Record<string, readonly (keyof Product)[]>;
type Group = keyof typeof NEWER_COLUMNS;

const BASE = columnsOf<'products', Omit<Product, (typeof NEWER_COLUMNS)[Group][number]>>({
  id: 1,
  owner: 1,
  name: 1,
  price: 1,
  description: 1,
  photo_path: 1,
  hidden: 1,
  created_at: 1,
});

const present = new Set(Object.keys(NEWER_COLUMNS) as Group[]);

interface Columns {
  /** Column list for `select`. */
  list: string;
  /** Removes the fields for which the backend has no column. */
  known<Row extends Partial<Product>>(row: Row): Row;
  hasPhotos: boolean;
}

function missingGroup(error: unknown, asked: readonly Group[]): Group | undefined {
  const { code, message } = (error ?? {}) as { code?: unknown; message?: unknown };
  if (code !== '42703' && code !== 'PGRST204') return undefined;
  return asked.find((group) => NEWER_COLUMNS[group].some((column) => String(message).includes(column)));
}

/** Runs `request` with the available columns. Retries with fewer if the backend lacks some of them. */
export async function withColumns<T>(request: (columns: Columns) => PromiseLike<T>): Promise<T> {
  const asked = [...present];
  const missing = (Object.keys(NEWER_COLUMNS) as Group[])
    .filter((group) => !present.has(group))
    .flatMap((group) => NEWER_COLUMNS[group]);
  const columns: Columns = {
    list: [BASE, ...asked.flatMap((group) => NEWER_COLUMNS[group])].join(', '),
    known: (row) =>
      Object.fromEntries(Object.entries(row).filter(([name]) => !(missing as string[]).includes(name))) as typeof row,
    hasPhotos: present.has('photos'),
  };
  try {
    return await request(columns);
  } catch (error) {
    const group = missingGroup(error, asked);
    if (!group) throw error;
    present.delete(group);
    return withColumns(request);
  }
}
