/**
 * Slots that a host offers to features which it must not import. The host names the slots and fixes their order; each
 * feature fills its own from its `register.ts`.
 */
interface Slots<T, Name extends string = string> {
  /** Replaces an entry of the same name, in the same place. */
  add(name: Name, entry: T): void;
  get(name: Name): T | undefined;
  /** In the host's order. Names that the host does not know follow in the order in which they were added. */
  all(): [name: Name, entry: T][];
}

export function createSlots<T, Name extends string = string>(order: readonly Name[] = []): Slots<T, Name> {
  const entries = new Map<Name, T>();
  const place = (name: Name) => {
    const at = order.indexOf(name);
    return at < 0 ? order.length : at;
  };
  return {
    add: (name, entry) => void entries.set(name, entry),
    get: (name) => entries.get(name),
    all: () => [...entries].sort(([a], [b]) => place(a) - place(b)),
  };
}
