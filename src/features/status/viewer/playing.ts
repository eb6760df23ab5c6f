/** The rules by which statuses follow each other on the screen. */
import { byPerson, type StatusItem } from '../service';

const STILL_MS = 6000;
const FILM_MS = 15_000;
const LONGEST_FILM_MS = 60_000;
/** A longer press only holds the status. */
export const TAP_MS = 350;

/** How long a status stays. Voice statuses are films too. */
export const itemMs = ({ kind, content }: StatusItem): number =>
  kind === 'video' ? Math.min(LONGEST_FILM_MS, content?.ms || FILM_MS) : STILL_MS;

/** "g_" and a group's id stand for what was posted there; a user's id for what they posted to people. */
const groupOf = (key: string): string | null => (key.startsWith('g_') ? key.slice(2) : null);

/** In the order in which they came. */
export function itemsOf(items: readonly StatusItem[], key: string): StatusItem[] {
  const group = groupOf(key);
  return items.filter(({ group_id, user_id }) => (group ? group_id === group : user_id === key && !group_id));
}

export const firstUnseen = (items: readonly StatusItem[]): number =>
  Math.max(
    0,
    items.findIndex(({ seen }) => !seen),
  );

/** Whose statuses a swipe leads to, as they stand on the discover tab; only the one that was asked for when it is not there. */
export function keysAround(feed: readonly StatusItem[], key: string, myId: string): string[] {
  const { recent, viewed } = byPerson(feed, myId);
  const keys = [...recent, ...viewed].map((person) => person.key);
  return keys.includes(key) ? keys : [key];
}

/** `x`: of the touch, on a screen of that width. */
export const isTapBack = (x: number, width: number, isRightToLeft: boolean): boolean => x < width / 3 !== isRightToLeft;
