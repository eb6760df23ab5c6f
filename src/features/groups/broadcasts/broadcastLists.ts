/**
 * Named sets of people to whom the user writes the same text, each in the chat of the two. They are kept on this device, for
 * each account its own; the service sees only the single messages.
 */
import { onActiveUid } from '@/foundation/stores/account';
import { onPrefsRestored, readPref, writePref } from '@/foundation/stores/prefs';
import { createStore } from '@/foundation/stores/store';

export interface BroadcastList {
  id: string;
  name: string;
  /** User ids in the order in which they were chosen. */
  people: readonly string[];
  /** In ms. */
  created: number;
}

export interface BroadcastSent {
  text: string;
  /** In ms. */
  at: number;
  /** The number of people who got the broadcast. */
  to: number;
}

export const FEWEST_PEOPLE = 2;
export const MOST_PEOPLE = 256;
export const LONGEST_NAME = 40;
const MOST_SENT = 30;

const PREF = 'broadcasts';
const sentPref = (id: string) => `broadcastSent.${id}`;

function storedArray(pref: string): unknown[] {
  try {
    const value: unknown = JSON.parse(readPref(pref, '[]'));
    return Array.isArray(value) ? value : [];
  } catch {
    return [];
  }
}

const stored = () =>
  storedArray(PREF).filter((list): list is BroadcastList => Array.isArray((list as BroadcastList | null)?.people));

const lists = createStore<readonly BroadcastList[]>(stored());

const readAgain = () => lists.set(stored());
onActiveUid(readAgain);
onPrefsRestored.add(PREF, readAgain);

export const useBroadcasts = (): readonly BroadcastList[] => lists.use();
export const useBroadcast = (id: string | undefined): BroadcastList | undefined =>
  lists.use((all) => all.find((list) => list.id === id));

function change(next: readonly BroadcastList[]): void {
  writePref(PREF, JSON.stringify(next));
  lists.set(next);
}

const without = (id: string) => lists.get().filter((list) => list.id !== id);

/** The one that was saved last stands at the end. */
export const saveBroadcast = (list: BroadcastList): void => change([...without(list.id), list]);
export const deleteBroadcast = (id: string): void => change(without(id));

/** The newest first. */
export const sentTo = (id: string): readonly BroadcastSent[] => storedArray(sentPref(id)) as BroadcastSent[];

/** Gives all that was sent to the list, as far as it is kept. */
export function noteSent(id: string, sent: BroadcastSent): readonly BroadcastSent[] {
  const all = [sent, ...sentTo(id)].slice(0, MOST_SENT);
  writePref(sentPref(id), JSON.stringify(all));
  return all;
}
