/**
 * Determines whether a shop is open, from the hours that its seller set.
 * The backend applies the same rules to away messages.
 */

export interface AutoReplyConfig {
  /** Sent to new customers. */
  greet?: { on: boolean; text: string };
  away?: { on: boolean; text: string };
  /** Weekdays, where 0 is Sunday. Set together with `open` and `close`, or not at all. */
  days?: number[];
  /** Local time of the shop as "HH:MM". Both times are on the same day. */
  open?: string;
  close?: string;
  /**
   * The shop's offset from UTC in minutes when the hours were saved. Only used where the device does not know `zone`.
   */
  tz?: number;
  zone?: string;
}

type ShopOpenState =
  { open: true; until: string } | { open: false; opens?: { day: number; at: string; today: boolean } };

const WEEKDAYS = ['Sun', 'Mon', 'Tue', 'Wed', 'Thu', 'Fri', 'Sat'];
const MINUTE_MS = 60_000;

/** Null unless the text has the form "HH:MM". */
export function minuteOfDay(time: unknown): number | null {
  const parts = typeof time === 'string' && /^([01]\d|2[0-3]):([0-5]\d)$/.exec(time);
  return parts ? Number(parts[1]) * 60 + Number(parts[2]) : null;
}

function clockInZone(zone: string, now: number): { day: number; minute: number } | null {
  try {
    const parts = new Intl.DateTimeFormat('en-US', {
      timeZone: zone,
      weekday: 'short',
      hour: '2-digit',
      minute: '2-digit',
      hourCycle: 'h23',
    }).formatToParts(now);
    const read = (type: string) => parts.find((part) => part.type === type)?.value ?? '';
    const day = WEEKDAYS.indexOf(read('weekday'));
    // Some devices format midnight as 24.
    const minute = (Number.parseInt(read('hour'), 10) % 24) * 60 + Number.parseInt(read('minute'), 10);
    return day < 0 || Number.isNaN(minute) ? null : { day, minute };
  } catch {
    return null;
  }
}

function shopClock({ zone, tz }: AutoReplyConfig, now: number): { day: number; minute: number } {
  const inZone = zone ? clockInZone(zone, now) : null;
  if (inZone) return inZone;
  const local = new Date(now + (Number(tz) || 0) * MINUTE_MS);
  return { day: local.getUTCDay(), minute: local.getUTCHours() * 60 + local.getUTCMinutes() };
}

/** Null for a shop without valid hours. */
export function openState(config: AutoReplyConfig | null | undefined, now = Date.now()): ShopOpenState | null {
  const days: unknown = config?.days;
  const from = minuteOfDay(config?.open);
  const to = minuteOfDay(config?.close);
  if (!config || !Array.isArray(days) || !days.length || from === null || to === null || to <= from) return null;
  const { day, minute } = shopClock(config, now);
  if (days.includes(day) && from <= minute && minute < to) return { open: true, until: config.close! };
  // Up to 7: a shop that opens on one day a week opens next on the same weekday.
  for (let ahead = 0; ahead <= 7; ahead += 1) {
    const next = (day + ahead) % 7;
    if (days.includes(next) && (ahead > 0 || minute < from))
      return { open: false, opens: { day: next, at: config.open!, today: ahead === 0 } };
  }
  return { open: false };
}

/** `text` looks up a small text, for example `(key) => smallText(lang, key)`. */
export function openText(
  state: ShopOpenState,
  text: (key: 'hrOpen' | 'hrClosed' | 'hrClosed0' | 'hrToday') => string,
  lang: string,
): string {
  if (state.open) return text('hrOpen').replace('{t}', state.until);
  if (!state.opens) return text('hrClosed0');
  const { day, at, today } = state.opens;
  // 7 January 2024 was a Sunday.
  const weekday = () => new Intl.DateTimeFormat(lang, { weekday: 'long' }).format(new Date(2024, 0, 7 + day));
  return text('hrClosed')
    .replace('{d}', today ? text('hrToday') : weekday())
    .replace('{t}', at);
}
