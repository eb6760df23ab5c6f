/** The times of an event: its start, its reminder, and when its call is open. */
const HOUR_MS = 3_600_000;
const MINUTE_MS = 60_000;
/** The call is open from this long before the start until this long after it. */
const OPENS_BEFORE_MS = 15 * MINUTE_MS;
const OVER_AFTER_MS = 3 * HOUR_MS;
const REMIND_BEFORE_MS = 10 * MINUTE_MS;

type EventPhase = 'ahead' | 'soon' | 'running' | 'over';

export function phaseOf(at: number, now: number): EventPhase {
  if (now >= at + OVER_AFTER_MS) return 'over';
  if (now >= at) return 'running';
  return now > at - OPENS_BEFORE_MS ? 'soon' : 'ahead';
}

/** When the phase changes next; undefined after the end. */
export const nextChange = (at: number, now: number): number | undefined =>
  [at - OPENS_BEFORE_MS + 1, at, at + OVER_AFTER_MS].find((moment) => moment > now);

/** Ten minutes before the start. If that has passed, the start itself. */
export function reminderTime(at: number, now: number): number {
  const early = at - REMIND_BEFORE_MS;
  return now < early ? early : at;
}

interface DayAndTime {
  /** 0 is today. */
  day: number;
  hour: number;
  minute: number;
}

/** The time that a new event starts with: the full hour in the next 60 minutes. */
export function inAnHour(opened: number): DayAndTime {
  const hour = new Date(opened + HOUR_MS).getHours();
  // In the last hour of the day, that is tomorrow.
  return { day: hour === 0 ? 1 : 0, hour, minute: 0 };
}

/** Counts calendar days, because a day on which the clocks change doesn't have 24 hours. */
export function momentOf(opened: number, { day, hour, minute }: DayAndTime): number {
  const today = new Date(opened);
  return new Date(today.getFullYear(), today.getMonth(), today.getDate() + day, hour, minute).getTime();
}
