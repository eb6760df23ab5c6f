import type { Events, Subscription } from '../operations';

/** The listeners for events of the phone, in this run of the script. */
const listeners = new Map<keyof Events, Set<(arg: never) => void>>();

export function addListener<E extends keyof Events>(event: E, listener: Events[E]): Subscription {
  const heard = listeners.get(event) ?? new Set();
  listeners.set(event, heard.add(listener));
  return { remove: () => void heard.delete(listener) };
}

/** Returns false when nobody listens: no screen is running, or the feature hasn't started yet. */
export function emit<E extends keyof Events>(event: E, ...args: Parameters<Events[E]>): boolean {
  const heard = [...(listeners.get(event) ?? [])] as ((...args: unknown[]) => void)[];
  for (const listener of heard) listener(...args);
  return heard.length > 0;
}
