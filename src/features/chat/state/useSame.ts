/** Keeps the same object while its content is the same, because a new object would cause a rerender. */
import { useRef } from 'react';

function deepEqual(a: unknown, b: unknown): boolean {
  if (Object.is(a, b)) return true;
  if (typeof a !== 'object' || typeof b !== 'object' || !a || !b) return false;
  const [one, other] = [a, b] as Record<string, unknown>[];
  const keys = Object.keys(a);
  return keys.length === Object.keys(b).length && keys.every((key) => deepEqual(one![key], other![key]));
}

/** For arrays and plain objects. */
export function useSame<T>(value: T): T {
  const last = useRef(value);
  if (!deepEqual(last.current, value)) last.current = value;
  return last.current;
}

/** For an object whose values keep their own identity while they are the same. Only compares the identities. */
export function useSameFields<T extends Record<string, unknown>>(value: T): T {
  const last = useRef(value);
  if (Object.keys(value).some((key) => !Object.is(last.current[key], value[key]))) last.current = value;
  return last.current;
}

/** Does the same for each value of a map, and for the map itself if no value changed. */
export function useSameMap<V>(source: ReadonlyMap<string, V>): ReadonlyMap<string, V> {
  const last = useRef({ source, map: source });
  if (last.current.source === source) return last.current.map;
  const held = last.current.map;
  let isNew = source.size !== held.size;
  const map = new Map<string, V>();
  for (const [key, value] of source) {
    const old = held.get(key);
    const stays = deepEqual(old, value);
    map.set(key, stays ? old! : value);
    if (!stays) isNew = true;
  }
  last.current = { source, map: isNew ? map : held };
  return last.current.map;
}
