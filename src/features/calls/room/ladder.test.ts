import {
  type LadderState,
  maxRung,
  newController,
  rungOf,
  type SenderStats,
  type StatsSample,
  sampleFrom,
  startRung,
  step,
} from './ladder';

const GOOD: StatsSample = { lossPct: 0, rttMs: 50, sentKbps: 5000, poor: false };
const BAD: StatsSample = { ...GOOD, lossPct: 6 };
const UNKNOWN: StatsSample = { ...GOOD, lossPct: Number.NaN, rttMs: Number.NaN };
const HOT: StatsSample = { ...GOOD, limitedBy: 'cpu' };

/** Applies one sample every two seconds. */
const feed = (state: LadderState, samples: StatsSample[], from = 0) =>
  samples.reduce((old, sample, index) => step(old, sample, from + 2000 * (index + 1)), state);
const times = (count: number, sample: StatsSample) => Array<StatsSample>(count).fill(sample);
const at = (rung: number) => newController('vp8', rung, 4);

test.each([
  ['Wi-Fi', { lowData: false, wifi: true, upKbps: 0 }, 2],
  ['mobile data', { lowData: false, wifi: false, upKbps: 0 }, 1],
  ['mobile data that is known to be fast', { lowData: false, wifi: false, upKbps: 2000 }, 2],
  ['a slow network', { lowData: false, wifi: true, upKbps: 1000 }, 1],
  ['a very slow network', { lowData: false, wifi: true, upKbps: 250 }, 0],
  ['saving data', { lowData: true, wifi: true, upKbps: 0 }, 1],
  ['saving data on a very slow network', { lowData: true, wifi: true, upKbps: 250 }, 0],
])('a call starts with a video quality that fits the network: %s', (_, network, rung) => {
  expect(startRung('vp8', network)).toBe(rung);
});

test('weak phones and data saving limit the video quality', () => {
  expect([maxRung('vp8', false), maxRung('vp8', false, true), maxRung('h264', true), maxRung('h264', false)]).toEqual([
    4, 2, 1, 3,
  ]);
  expect([2.6, 9, -1].map((index) => rungOf('vp8', index).kbps)).toEqual([1000, 1400, 150]);
});

test.each<[string, LadderState, StatsSample[], Partial<LadderState>]>([
  ['four good samples are not enough', at(2), times(4, GOOD), { rung: 2, good: 4 }],
  ['five good samples raise the picture', at(2), times(5, GOOD), { rung: 3, good: 0, holdUntil: 20_000 }],
  ['and the next step waits ten seconds', at(2), times(10, GOOD), { rung: 4 }],
  ['unknown figures count as good', at(2), times(5, UNKNOWN), { rung: 3 }],
  ['a low sending rate proves nothing', at(2), times(9, { ...GOOD, sentKbps: 400 }), { rung: 2, good: 0 }],
  ['never above the ceiling', newController('vp8', 2, 2), times(9, GOOD), { rung: 2 }],
  ['one bad sample is forgiven', at(3), [BAD, GOOD, BAD], { rung: 3, bad: 1 }],
  ['two lower the picture', at(3), times(2, BAD), { rung: 2, holdUntil: 34_000, upWait: 60_000 }],
  ['the wait grows to ninety seconds', at(4), times(6, BAD), { rung: 1, holdUntil: 102_000, upWait: 90_000 }],
  ['not below the lowest', at(0), times(3, BAD), { rung: 0, bad: 3 }],
  ['a long round trip is bad too', at(3), times(2, { ...GOOD, rttMs: 1000 }), { rung: 2 }],
  [
    'a poor rating is ignored if sending works well',
    at(2),
    times(5, { ...GOOD, lossPct: 0.5, rttMs: 300, poor: true }),
    { rung: 3 },
  ],
  ['a poor rating counts if packets are lost', at(2), times(2, { ...GOOD, lossPct: 2, poor: true }), { rung: 1 }],
  [
    'an overloaded processor lowers it permanently',
    at(2),
    [...times(3, HOT), ...times(40, GOOD)],
    { rung: 1, cpuMax: 1 },
  ],
])('the video quality follows the network: %s', (_, start, samples, expected) => {
  expect(feed(start, samples)).toMatchObject(expected);
});

test('after a step down the video quality stays low for half a minute', () => {
  const down = feed(at(3), times(2, BAD));
  expect(feed(down, times(13, GOOD), 4000).rung).toBe(2);
  expect(feed(down, times(15, GOOD), 4000).rung).toBe(3);
});

test('a sample without news returns the same state object', () => {
  const state = at(2);
  expect(step(state, null, 0)).toBe(state);
  expect(step(state, { ...GOOD, sentKbps: 0 }, 0)).toBe(state);
});

test('a sample is the difference between two reports', () => {
  const first: SenderStats = { timestamp: 1000, packetsSent: 100, packetsLost: 4, bytesSent: 10_000 };
  const second = { timestamp: 3000, packetsSent: 190, packetsLost: 14, bytesSent: 260_000, roundTripTime: 0.25 };
  expect(sampleFrom(null, first, false)).toBeNull();
  expect(sampleFrom(second, second, false)).toBeNull();
  expect(sampleFrom(first, second, true)).toEqual({ lossPct: 10, rttMs: 250, sentKbps: 1000, poor: true });
  expect(sampleFrom(first, { ...first, timestamp: 2000 }, false)).toMatchObject({ lossPct: 0, sentKbps: 0 });
  expect(sampleFrom(first, { timestamp: 2000 }, false)).toMatchObject({ lossPct: Number.NaN, rttMs: Number.NaN });
});
