/** The user's starred messages. The backend stores them; the screens show a change before it is sent. */

import { onSignOut } from '@/foundation/stores/signOutSteps';
import { createStore } from '@/foundation/stores/store';
import { onOffline, queueStars, unsentStars } from './actionQueue';
import { onFeedResumed, onOwnChange } from './live/chatsFeed';
import { myStars } from './messageService';
import type { Message } from './types';

const stars = createStore<ReadonlySet<string>>(new Set());
let loadedFor: string | null = null;
/** The account whose starred messages failed to load. */
let failedFor: string | null = null;

export const isStarred = (id: string): boolean => stars.get().has(id);
/** Changes with every star, so that lists can rerender. */
export const useStarsVersion = (): unknown => stars.use();

function change(ids: readonly string[], on: boolean): void {
  stars.set((old) => {
    const next = new Set(old);
    for (const id of ids) on ? next.add(id) : next.delete(id);
    return next;
  });
}

/** Changes since the app started or reconnected. The backend's response may not include them yet. */
let changed = new Map<string, boolean>();

/** Loads the stars, once per signed-in account. */
export async function loadStars(uid: string): Promise<void> {
  if (loadedFor === uid) return;
  loadedFor = uid;
  failedFor = null;
  try {
    const ids = (await myStars()).map(({ message_id }) => message_id);
    if (loadedFor !== uid) return;
    stars.set(new Set(ids));
    for (const [id, on] of changed) change([id], on);
  } catch {
    if (loadedFor !== uid) return;
    loadedFor = null;
    failedFor = uid;
  }
}

onOffline((isOffline) => {
  if (!isOffline && failedFor) loadStars(failedFor);
});

onOwnChange((what, { message_id }) => {
  if (what !== 'star' && what !== 'unstar') return;
  const on = what === 'star';
  changed.set(message_id, on);
  if (isStarred(message_id) !== on) change([message_id], on);
});

// Stars may have changed on another device meanwhile.
onFeedResumed(() => {
  if (!loadedFor) return;
  const uid = loadedFor;
  loadedFor = null;
  changed = new Map(unsentStars());
  loadStars(uid);
});

function forgetStars(): void {
  loadedFor = null;
  failedFor = null;
  changed.clear();
  stars.set(new Set());
}
onSignOut.add('stars', forgetStars);

/**
 * Stars these messages, or removes the stars when all have one. Returns whether they are starred now. Changes that the
 * backend refuses are undone.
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
