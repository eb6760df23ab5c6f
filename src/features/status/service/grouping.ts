/** Groups the status feed into the circles of the discover tab. */
import { readPref, writePref } from '@/foundation/stores/prefs';
import type { StatusItem, StatusPerson } from './types';

const MUTED = 'statusMuted';

/** Keys of the circles that the user has muted. Stored per device. */
export function mutedStatuses(): string[] {
  try {
    const keys: unknown = JSON.parse(readPref(MUTED, '[]'));
    return Array.isArray(keys) ? keys : [];
  } catch {
    return [];
  }
}

export const setStatusMuted = (keys: readonly string[]): void => writePref(MUTED, JSON.stringify([...new Set(keys)]));

export interface StatusCircles {
  /** The user's own statuses for their contacts. Those posted to a group are in the group's circle. */
  mine: StatusPerson | undefined;
  /** Circles with unseen statuses. */
  recent: StatusPerson[];
  viewed: StatusPerson[];
  muted: StatusPerson[];
}

const circleOf = (key: string, item: StatusItem): StatusPerson => ({
  key,
  group_id: item.group_id,
  user_id: item.user_id,
  name: (item.group_id ? item.group_title : item.name) ?? '',
  phone: item.group_id ? '' : item.phone,
  avatar_path: item.group_id ? item.group_photo : item.avatar_path,
  items: [],
  allSeen: true,
  last: item.created_at,
});

export function byPerson(
  items: readonly StatusItem[],
  myId: string,
  muted: readonly string[] = mutedStatuses(),
): StatusCircles {
  const circles = new Map<string, StatusPerson>();
  for (const item of items) {
    const key = item.group_id ? `g_${item.group_id}` : item.user_id;
    const circle = circles.get(key) ?? circleOf(key, item);
    circles.set(key, circle);
    circle.items.push(item);
    if (!item.seen && !(item.group_id && item.user_id === myId)) circle.allSeen = false;
    if (item.created_at > circle.last) circle.last = item.created_at;
  }
  const sorted = [...circles.values()].sort((a, b) => (a.last < b.last ? 1 : a.last > b.last ? -1 : 0));
  const others = sorted.filter(({ key }) => key !== myId);
  const shown = others.filter(({ key }) => !muted.includes(key));
  return {
    mine: circles.get(myId),
    recent: shown.filter(({ allSeen }) => !allSeen),
    viewed: shown.filter(({ allSeen }) => allSeen),
    muted: others.filter(({ key }) => muted.includes(key)),
  };
}
