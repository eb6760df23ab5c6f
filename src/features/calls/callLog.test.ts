import en from '@/i18n/en';
import { type CallLogEntry, detailText, directionOf, entryName, lengthText, timeText } from './callLog';

const AT = '2026-03-05T10:00:00.000000+00:00';
const after = (seconds: number) => new Date(Date.parse('2026-03-05T10:00:00Z') + 1000 * seconds).toISOString();
const entry = (more: Partial<CallLogEntry>): CallLogEntry => ({
  id: 'call',
  conversation_id: 'chat',
  caller: 'ben',
  video: false,
  status: 'ended',
  created_at: AT,
  answered_at: null,
  ended_at: null,
  is_group: false,
  title: null,
  other_id: 'ben',
  other_name: 'Ben',
  other_phone: '+237650000001',
  photo_path: null,
  invited: false,
  ...more,
});

test.each<[Partial<CallLogEntry>, string, string]>([
  [{ caller: 'me', status: 'missed' }, 'outgoing', 'Outgoing'],
  [{ status: 'cancelled' }, 'missed', 'Missed call'],
  [{ status: 'cancelled', answered_at: AT }, 'incoming', 'Incoming'],
  [{ status: 'declined' }, 'declined', 'Call declined'],
  [{ answered_at: AT, ended_at: after(89) }, 'incoming', 'Incoming · \u20661 min\u2069'],
])('the call log shows %j as %s', (more, direction, text) => {
  expect([directionOf(entry(more), 'me'), detailText(entry(more), 'me', en)]).toEqual([direction, text]);
});

test.each([
  [0, ''],
  [59, '59 s'],
  [60, '1 min'],
  [90, '2 min'],
  [3599, '60 min'],
  [3600, '1 h 00'],
  [3725, '1 h 02'],
])('the call log shows a duration of %i seconds as "%s"', (seconds, text) => {
  expect(lengthText({ answered_at: AT, ended_at: after(seconds) })).toBe(text);
});

test('Calls show the name of the group or person, and the time of day', () => {
  expect(entryName(entry({}))).toBe('Ben');
  expect(entryName(entry({ other_name: null }))).toContain('50 00 00 01');
  expect(entryName(entry({ is_group: true }))).toBe('');
  expect(timeText(entry({ created_at: new Date().toISOString() }), 'en', en)).toMatch(/^\d\d?:\d\d/);
  expect(timeText(entry({ created_at: new Date(Date.now() - 86_400_000).toISOString() }), 'en', en)).toMatch(
    /^Yesterday, \d\d?:\d\d/,
  );
});
