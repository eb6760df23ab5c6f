/** The app's short labels for times and days, in the device's time zone and clock format. */

import { serverNow } from '@/foundation/backend/backend';
import { device } from '@/platform/device';
import type { Dictionary } from './en';
import type { Lang } from './languages';
import { MONTHS, WEEKDAYS } from './names/days';

const SIX_DAYS = 518_400_000;

/** A backend time in milliseconds, or NaN if the text is no time. Some engines refuse more than three decimals. */
export function toMs(text: string): number {
  return Date.parse(text.replace(/(\.\d{3})\d+/, '$1'));
}

let hours24: boolean | undefined;

function uses24Hour(): boolean {
  if (hours24 === undefined) {
    try {
      hours24 = device.uses24HourClock();
    } catch {
      hours24 = true;
    }
  }
  return hours24;
}

/**
 * Options of `Intl.DateTimeFormat` for the time of day. Unlike `hour12`, they never give "24:05" after midnight or
 * "00:05 PM" after noon, as some languages would.
 */
export const clockOptions = (has24 = uses24Hour()) =>
  ({ hour: '2-digit', minute: '2-digit', hourCycle: has24 ? 'h23' : 'h12' }) as const;

const twoDigits = (value: number) => String(value).padStart(2, '0');

export function clockOf(when: Date | number): string {
  const time = new Date(when);
  const hour = time.getHours();
  const minute = twoDigits(time.getMinutes());
  if (uses24Hour()) return `${twoDigits(hour)}:${minute}`;
  return `${hour % 12 || 12}:${minute} ${hour < 12 ? 'AM' : 'PM'}`;
}

export function clock(text: string): string {
  return clockOf(toMs(text));
}

function sameDay(a: Date, b: Date): boolean {
  return a.getDate() === b.getDate() && a.getMonth() === b.getMonth() && a.getFullYear() === b.getFullYear();
}

export function isSameDay(a: string, b: string): boolean {
  return sameDay(new Date(toMs(a)), new Date(toMs(b)));
}

type Day = 'today' | 'yesterday' | 'other';

/** Yesterday is the calendar day before, not the last 24 hours. */
function dayOf(time: Date, now: Date): Day {
  if (sameDay(time, now)) return 'today';
  return sameDay(time, new Date(now.getFullYear(), now.getMonth(), now.getDate() - 1)) ? 'yesterday' : 'other';
}

function dateText(time: Date, lang: Lang): string {
  const month = MONTHS[lang][time.getMonth()];
  const day = time.getDate();
  if (lang === 'zh' || lang === 'ja') return `${month}${day}日`;
  if (lang === 'ko') return `${month} ${day}일`;
  return `${day} ${month}`;
}

/** A short time for list rows: the clock, yesterday, the weekday or the date. */
export function shortWhen(text: string, lang: Lang, yesterday: string): string {
  const time = new Date(toMs(text));
  const now = new Date(serverNow());
  const day = dayOf(time, now);
  if (day === 'today') return clockOf(time);
  if (day === 'yesterday') return yesterday;
  if (now.getTime() - time.getTime() < SIX_DAYS) return WEEKDAYS[lang][time.getDay()] ?? '';
  return dateText(time, lang);
}

export function dayLabel(text: string, lang: Lang, today: string, yesterday: string): string {
  const time = new Date(toMs(text));
  const now = new Date(serverNow());
  const day = dayOf(time, now);
  if (day === 'today') return today;
  if (day === 'yesterday') return yesterday;
  const date = dateText(time, lang);
  return time.getFullYear() === now.getFullYear() ? date : `${date} ${time.getFullYear()}`;
}

/** "Today 14:05", "3 March 09:30". */
export function dayAndClock(text: string, lang: Lang, t: Pick<Dictionary, 'today' | 'yesterday'>): string {
  return `${dayLabel(text, lang, t.today, t.yesterday)} ${clock(text)}`;
}

export function lastSeenText(text: string | null | undefined, online: boolean, lang: Lang, t: Dictionary): string {
  if (online) return t.online;
  if (!text) return '';
  const time = new Date(toMs(text));
  const day = dayOf(time, new Date(serverNow()));
  if (day === 'today') return t.lastSeenToday(clockOf(time));
  if (day === 'yesterday') return t.lastSeenYesterday(clockOf(time));
  return t.lastSeenOn(dateText(time, lang));
}

export function isMuted(until: string | null | undefined): boolean {
  return !!until && toMs(until) > serverNow();
}
