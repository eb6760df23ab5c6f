/**
 * Places that a host keeps for features it must not import. The host names them and fixes their order; each feature fills
 * its own from its `register.ts`.
 */
interface Slots<T, Name extends string = string> {
  /** A name that is filled already gets the new entry in its old place. */
  add(name: Name, entry: T): void;
  get(name: Name): T | undefined;
  /** In the host's order; names that it does not know follow as they were added. */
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
