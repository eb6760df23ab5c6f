/**
 * Owns the broadcast lists: named sets of people who each receive the same text in their direct chat. The lists are
 * stored on this device, separately for each account; the server only sees the single messages.
 */
import { createAccountList, readList } from '@/foundation/stores/accountList';
import { writePref } from '@/foundation/stores/prefs';

export interface BroadcastList {
  id: string;
  name: string;
  /** User ids in the order in which they were chosen. */
  people: readonly string[];
  /** Time in ms. */
  created: number;
}

export interface BroadcastSent {
  text: string;
  /** Time in ms. */
  at: number;
  /** The number of people who got the broadcast. */
  to: number;
}

export const FEWEST_PEOPLE = 2;
export const MOST_PEOPLE = 256;
export const LONGEST_NAME = 40;
const MOST_SENT = 30;

const sentPref = (id: string) => `broadcastSent.${id}`;

const lists = createAccountList('broadcasts', (list): list is BroadcastList =>
  Array.isArray((list as BroadcastList | null)?.people),
);

export const useBroadcasts = (): readonly BroadcastList[] => lists.use();
export const useBroadcast = (id: string | undefined): BroadcastList | undefined =>
  lists.use((all) => all.find((list) => list.id === id));

const without = (id: string) => lists.get().filter((list) => list.id !== id);

/** Adds or replaces the list and moves it to the end. */
export const saveBroadcast = (list: BroadcastList): void => lists.set([...without(list.id), list]);
export const deleteBroadcast = (id: string): void => lists.set(without(id));

/** Newest first. */
export const sentTo = (id: string): readonly BroadcastSent[] => readList(sentPref(id)) as BroadcastSent[];

/** Returns the stored messages of the list, including the new one. */
export function noteSent(id: string, sent: BroadcastSent): readonly BroadcastSent[] {
  const all = [sent, ...sentTo(id)].slice(0, MOST_SENT);
  writePref(sentPref(id), JSON.stringify(all));
  return all;
}
