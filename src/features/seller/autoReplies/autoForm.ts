/** Converts between a shop's stored auto-reply settings and the form that edits them. */
import { type AutoReplyConfig, minuteOfDay } from '@/features/shop';
import { cutText } from '@/foundation/text/cutText';

export const LONGEST_ANSWER = 500;

export interface AutoForm {
  greets: boolean;
  greeting: string;
  isAway: boolean;
  awayText: string;
  hasHours: boolean;
  days: readonly number[];
  open: string;
  close: string;
}

export function autoFormOf({ greet, away, days, open, close }: AutoReplyConfig = {}): AutoForm {
  const hasHours = Array.isArray(days) && days.length > 0;
  const timeOr = (time: string | undefined, usual: string) => (time && minuteOfDay(time) !== null ? time : usual);
  return {
    greets: greet?.on === true,
    greeting: greet?.text ?? '',
    isAway: away?.on === true,
    awayText: away?.text ?? '',
    hasHours,
    days: hasHours ? days : [1, 2, 3, 4, 5, 6],
    open: timeOr(open, '08:00'),
    close: timeOr(close, '18:00'),
  };
}

/** Only the away message needs valid hours. While it is off, they may stay incomplete. */
export function hasBadHours({ isAway, hasHours, days, open, close }: AutoForm): boolean {
  if (!isAway || !hasHours) return false;
  const [from, to] = [minuteOfDay(open), minuteOfDay(close)];
  return !days.length || from === null || to === null || from >= to;
}

/** The device's time zone, which applies to the opening hours. */
export function clockHere(now = new Date()): Pick<AutoReplyConfig, 'tz' | 'zone'> {
  const tz = 0 - now.getTimezoneOffset();
  try {
    const zone = Intl.DateTimeFormat().resolvedOptions().timeZone;
    return zone ? { tz, zone } : { tz };
  } catch {
    return { tz };
  }
}

/** `usual` contains the texts to use where the seller has written nothing. */
export function autoConfigOf(
  form: AutoForm,
  usual: { greeting: string; away: string },
  clock: Pick<AutoReplyConfig, 'tz' | 'zone'>,
): AutoReplyConfig {
  const answer = (on: boolean, text: string, otherwise: string) => ({
    on,
    text: cutText(text.trim() || otherwise, LONGEST_ANSWER),
  });
  const { days, open, close } = form;
  return {
    greet: answer(form.greets, form.greeting, usual.greeting),
    away: answer(form.isAway, form.awayText, usual.away),
    ...(form.hasHours && { days: [...days].sort((a, b) => a - b), open, close, ...clock }),
  };
}
