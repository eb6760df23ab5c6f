/**
 * The app on a phone can be newer than the backend that it speaks to. Columns that came later are left out for the rest of the
 * run once the backend said that it lacks them, so the rest of a shop goes on working.
 */
import type { Product } from './products';

const BASE = 'id, owner, name, price, description, photo_path, hidden, created_at';

const LATER = {
  photos: ['photos', 'price_unit', 'location'],
  booking: ['section', 'duration'],
  attributes: ['options', 'attrs', 'sold_out'],
} satisfies Record<string, (keyof Product)[]>;
type Group = keyof typeof LATER;

const present = new Set(Object.keys(LATER) as Group[]);

interface Columns {
  /** For `select`. */
  list: string;
  /** The fields of a row that the backend knows. */
  known<Row extends Partial<Product>>(row: Row): Row;
  hasPhotos: boolean;
}

function lacking(error: unknown, asked: readonly Group[]): Group | undefined {
  const { code, message } = (error ?? {}) as { code?: unknown; message?: unknown };
  if (code !== '42703' && code !== 'PGRST204') return undefined;
  return asked.find((group) => LATER[group].some((column) => String(message).includes(column)));
}

/** Runs the request with the columns that there are; again with fewer when the backend lacks some. */
export async function withColumns<T>(request: (columns: Columns) => PromiseLike<T>): Promise<T> {
  const asked = [...present];
  const missing = (Object.keys(LATER) as Group[])
    .filter((group) => !present.has(group))
    .flatMap((group) => LATER[group]);
  const columns: Columns = {
    list: [BASE, ...asked.flatMap((group) => LATER[group])].join(', '),
    known: (row) =>
      Object.fromEntries(Object.entries(row).filter(([name]) => !(missing as string[]).includes(name))) as typeof row,
    hasPhotos: present.has('photos'),
  };
  try {
    return await request(columns);
  } catch (error) {
    const group = lacking(error, asked);
    if (!group) throw error;
    present.delete(group);
    return withColumns(request);
  }
}
