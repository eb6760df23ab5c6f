/** Small records in the key-value store that change often and may be lost without harm. */
import { keyValue } from '@/platform/keyValue';

/** Empty when there is no record or it can't be read. */
export async function readRecord<T>(key: string): Promise<Record<string, T>> {
  try {
    const value: unknown = JSON.parse((await keyValue.getItem(key)) ?? '');
    return typeof value === 'object' && !Array.isArray(value) ? { ...(value as Record<string, T>) } : {};
  } catch {
    return {};
  }
}

const WAIT_MS = 2000;

/** Returns a function that writes the result of `value` after a delay. All calls until then share one write. */
export function lateWriter(key: string, value: () => unknown): () => void {
  let waiting = false;
  return () => {
    if (waiting) return;
    waiting = true;
    setTimeout(() => {
      waiting = false;
      keyValue.setItem(key, JSON.stringify(value())).catch(() => {});
    }, WAIT_MS);
  };
}
