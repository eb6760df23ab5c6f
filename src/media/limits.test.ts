import english from '@/i18n/en';
import { signUp, TestPhone, until } from '../../tests/support/testPhone';
import { applyOverrides, checkSend, MEDIA_DEFAULTS, type SendCandidate, tooBigText } from './limits';

const MB = 1_048_576;

test('Only plausible limits are accepted from the backend', () => {
  const changed = (answer: unknown) =>
    Object.fromEntries(
      Object.entries(applyOverrides(answer)).filter(([name, value]) => value !== MEDIA_DEFAULTS[name as never]),
    );
  expect(changed({ media_video_max_seconds: ' 120 ', media_video_max_mb: 2048 })).toEqual({
    videoMaxMs: 120_000,
    videoMaxBytes: 2_147_483_648,
  });
  for (const value of [10, 3601, ' ', true, null, 'long']) {
    expect(changed({ media_video_max_seconds: value, media_voice_max_minutes: 5 })).toEqual({ voiceMaxMs: 300_000 });
  }
  for (const answer of [null, [120], 'text']) expect(changed(answer)).toEqual({});
});

test.each<[what: string, medium: SendCandidate, limit: number | null]>([
  ['a video that is a second too long', { kind: 'video', ms: 91_000 }, null],
  ['a video that is even longer', { kind: 'video', ms: 91_001 }, 90_000],
  ['a video that is too long for a status', { kind: 'video', status: true, ms: 70_000 }, 60_000],
  ['a round video of any length', { kind: 'video', round: true, ms: 200_000, bytes: 12 * MB }, null],
  ['a large round video', { kind: 'video', round: true, bytes: 12 * MB + 1 }, 12 * MB],
  ['a huge video that will be compressed', { kind: 'video', bytes: 200 * MB, canCompress: true }, null],
  [
    'a video that is huge after compression',
    { kind: 'video', bytes: 200 * MB, canCompress: true, prepared: true },
    50 * MB,
  ],
  ['a file of 30 MB', { kind: 'file', bytes: 30 * MB }, null],
  ['a file of 30 MB where files cannot be split', { kind: 'file', bytes: 30 * MB, canSplit: false }, 20 * MB],
  ['a GIF of 17 MB', { kind: 'image', bytes: 17 * MB }, 16 * MB],
  ['any voice note', { kind: 'voice', ms: 1e9, bytes: 1e9 }, null],
])('%s is checked against its limit', (_, medium, limit) => {
  const refusal = checkSend(medium, MEDIA_DEFAULTS);
  expect(refusal && ('maxMs' in refusal ? refusal.maxMs : refusal.maxBytes)).toBe(limit);
});

test('A refusal names the limit and how many items were left out', () => {
  const refusal = { why: 'fileTooBig', maxBytes: 500_000, bytes: 600_000 } as const;
  expect(tooBigText(english, refusal)).toBe('This file is too big to send. The limit is 1 MB.');
  expect(tooBigText(english, refusal, 3, 5)).toMatch(/1 MB\.\n\n3 items were left out/);
  expect(tooBigText(english, { why: 'videoTooLong', maxMs: 90_000, ms: 1e6 })).toContain('up to 90 seconds');
});

test('The last known limits apply without a network, and old ones are requested again', async () => {
  const phone = new TestPhone();
  const keep = (at: number) =>
    phone.keyValue.setItem('ruzuvavi.mediaLimits.v1', JSON.stringify({ at, raw: { media_video_max_seconds: 120 } }));
  const start = () => phone.start(() => ({ limits: require('./limits') as typeof import('./limits') }));

  await keep(Date.now() - 7 * 3_600_000);
  const app = start();
  await until(() => app.limits.mediaLimits().videoMaxMs === 120_000);
  await keep(Date.now() - 3_600_000);
  const again = start();
  await signUp(again);
  expect(again.limits.mediaLimits().videoMaxMs).toBe(120_000);
  await keep(0);
  const later = start();
  await until(() => later.state.session.get().ready);
  await until(() => later.limits.mediaLimits().videoMaxMs === 90_000);
});
