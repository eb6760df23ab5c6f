import type { Message } from '@/messaging/types';

/** Rows that share one DOM element, so that the browser can skip all of them at once when other rows change. */
export interface RowGroup {
  key: number;
  /** Index of its newest message. `to` is the index after its oldest one. */
  from: number;
  to: number;
}

const FULL = 8;

/**
 * Returns a function that splits a list into groups, newest first. Each row stays in its first group, whatever is added
 * around it.
 */
export function createRowGrouper(): (messages: readonly Message[]) => RowGroup[] {
  const keys = new Map<string, number>();
  const sizes = new Map<number, number>();
  let newest = 0;
  let oldest = 0;

  const join = (id: string, key: number) => {
    keys.set(id, key);
    sizes.set(key, (sizes.get(key) ?? 0) + 1);
  };
  const isFull = (key: number) => (sizes.get(key) ?? 0) >= FULL;

  return (messages) => {
    const known = messages.findIndex(({ id }) => keys.has(id));
    for (let index = known - 1; index >= 0; index--) {
      if (isFull(newest)) newest++;
      join(messages[index]!.id, newest);
    }
    const groups: RowGroup[] = [];
    let last: RowGroup | undefined;
    for (let index = 0; index < messages.length; index++) {
      const { id } = messages[index]!;
      if (!keys.has(id)) {
        const next = messages[index + 1];
        const isBetween = last && next && keys.has(next.id);
        if (!isBetween && isFull(oldest)) oldest--;
        join(id, isBetween ? last!.key : oldest);
      }
      let key = keys.get(id)!;
      // The server may have corrected a message's time, which moves the message between others.
      const after = keys.get(messages[index + 1]?.id ?? '') ?? key;
      if (after > key) key = last?.key ?? after;
      if (last && key > last.key) key = last.key;
      keys.set(id, key);
      if (last && key === last.key) last.to = index + 1;
      else {
        last = { key, from: index, to: index + 1 };
        groups.push(last);
      }
    }
    return groups;
  };
}
