/** Duration and order of the statuses in the viewer. */
import { byPerson, type StatusItem } from '../service';

const STILL_MS = 6000;
const FILM_MS = 15_000;
const LONGEST_FILM_MS = 60_000;
/** A longer press only pauses the status. */
export const TAP_MS = 350;

/** How long a status is shown, in ms. Voice statuses count as videos. */
export const itemMs = ({ kind, content }: StatusItem): number =>
  kind === 'video' ? Math.min(LONGEST_FILM_MS, content?.ms || FILM_MS) : STILL_MS;

/** The group's id in a key like "g_<id>"; null for the key of a user. */
const groupOf = (key: string): string | null => (key.startsWith('g_') ? key.slice(2) : null);

/** The statuses behind one circle, in feed order. */
export function itemsOf(items: readonly StatusItem[], key: string): StatusItem[] {
  const group = groupOf(key);
  return items.filter(({ group_id, user_id }) => (group ? group_id === group : user_id === key && !group_id));
}

export const firstUnseen = (items: readonly StatusItem[]): number =>
  Math.max(
    0,
    items.findIndex(({ seen }) => !seen),
  );

/**
 * Keys of the circles that the user can swipe through, in the order of
 * the discover tab. Only `key` itself if the tab does not show it.
 */
export function keysAround(feed: readonly StatusItem[], key: string, myId: string): string[] {
  const { recent, viewed } = byPerson(feed, myId);
  const keys = [...recent, ...viewed].map((person) => person.key);
  return keys.includes(key) ? keys : [key];
}

/** `x` is the position of the tap on a screen of this width. */
export const isTapBack = (x: number, width: number, isRightToLeft: boolean): boolean => x < width / 3 !== isRightToLeft;
