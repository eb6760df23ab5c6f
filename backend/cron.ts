/** Whether a cron schedule (minute, hour, day, month, weekday; in UTC) includes the minute of this time. */
export function isDue(schedule: string, time: Date): boolean {
  const fields = schedule.trim().split(/\s+/);
  if (fields.length !== 5) return false;
  const [minute, hour, day, month, weekday] = fields as [string, string, string, string, string];
  const fits = (field: string, value: number, least: number, most: number) =>
    field.split(',').some((part) => {
      const found = /^(?:\*|(\d+)(?:-(\d+))?)(?:\/(\d+))?$/.exec(part);
      if (!found) return false;
      const [, from, to, step] = found;
      const start = from === undefined ? least : Number(from);
      const end = to !== undefined ? Number(to) : from === undefined || step !== undefined ? most : start;
      return value >= start && value <= end && (value - start) % Number(step ?? 1) === 0;
    });
  const onWeekday = fits(weekday, time.getUTCDay(), 0, 6) || (time.getUTCDay() === 0 && fits(weekday, 7, 0, 7));
  const onDay = fits(day, time.getUTCDate(), 1, 31);
  // As in cron: if a day of the month and a weekday are given, one of them has to match.
  const isRightDay = day.startsWith('*') || weekday.startsWith('*') ? onDay && onWeekday : onDay || onWeekday;
  return (
    fits(minute, time.getUTCMinutes(), 0, 59) &&
    fits(hour, time.getUTCHours(), 0, 23) &&
    fits(month, time.getUTCMonth() + 1, 1, 12) &&
    isRightDay
  );
}
