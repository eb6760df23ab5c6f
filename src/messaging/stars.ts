/** Which messages the user has starred. The backend keeps them; here a change shows before it is there. */

import { onSignOut } from '@/foundation/stores/signOutSteps';
import { createStore } from '@/foundation/stores/store';
import { onOffline, queueStars } from './actionQueue';
import { myStars } from './messageService';
import type { Message } from './types';

const stars = createStore<ReadonlySet<string>>(new Set());
let loadedFor: string | null = null;
/** The account whose starred messages failed to load. */
let missing: string | null = null;

export const isStarred = (id: string): boolean => stars.get().has(id);
/** Another value after each change of any star. */
export const useStarsVersion = (): unknown => stars.use();

function change(ids: readonly string[], on: boolean): void {
  stars.set((old) => {
    const next = new Set(old);
    for (const id of ids) on ? next.add(id) : next.delete(id);
    return next;
  });
}

/** What the user changed in this run, which the backend's answer may not know yet. */
const changed = new Map<string, boolean>();

/** Once for each account that signs in. */
export async function loadStars(uid: string): Promise<void> {
  if (loadedFor === uid) return;
  loadedFor = uid;
  missing = null;
  try {
    const ids = (await myStars()).map(({ message_id }) => message_id);
    if (loadedFor !== uid) return;
    stars.set(new Set(ids));
    for (const [id, on] of changed) change([id], on);
  } catch {
    if (loadedFor !== uid) return;
    loadedFor = null;
    missing = uid;
  }
}

onOffline((isOffline) => {
  if (!isOffline && missing) loadStars(missing);
});

export function forgetStars(): void {
  loadedFor = null;
  missing = null;
  changed.clear();
  stars.set(new Set());
}
onSignOut.add('stars', forgetStars);

/**
 * Stars these messages, or takes the stars away when all have one; gives which of the two it was. What the backend refuses
 * is undone.
 */
export async function toggleStars(messages: readonly Pick<Message, 'id' | 'conversation_id'>[]): Promise<boolean> {
  const on = !messages.every(({ id }) => isStarred(id));
  const todo = messages.filter(({ id }) => isStarred(id) !== on);
  const ids = todo.map(({ id }) => id);
  for (const id of ids) changed.set(id, on);
  change(ids, on);
  for (const [i, message] of todo.entries()) {
    try {
      await queueStars([message], on);
    } catch (error) {
      const undone = ids.slice(i);
      for (const id of undone) changed.delete(id);
      change(undone, !on);
      throw error;
    }
  }
  return on;
}
