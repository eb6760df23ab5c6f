/**
 * Adapts the camera of a one-to-one call to the network and the phone, from statistics, one rung up or down at a time.
 * These are pure rules: `cameraQuality` samples the sender and applies the rung.
 */

export interface QualityRung {
  /** The factor by which the captured video is scaled down. */
  scale: number;
  fps: number;
  kbps: number;
}

const H264: readonly QualityRung[] = [
  { scale: 4, fps: 15, kbps: 180 },
  { scale: 2, fps: 20, kbps: 400 },
  { scale: 1.6, fps: 30, kbps: 800 },
  { scale: 1, fps: 30, kbps: 1500 },
];
const VP8: readonly QualityRung[] = [
  { scale: 4, fps: 15, kbps: 150 },
  { scale: 2, fps: 18, kbps: 380 },
  { scale: 2, fps: 24, kbps: 700 },
  { scale: 1.6, fps: 24, kbps: 1000 },
  { scale: 4 / 3, fps: 24, kbps: 1400 },
];

const ladder = (codec: string): readonly QualityRung[] => (codec === 'h264' ? H264 : VP8);
const topRung = (codec: string): number => ladder(codec).length - 1;

const clamp = (value: number, highest: number) => Math.max(0, Math.min(highest, value));

export const rungOf = (codec: string, index: number): QualityRung =>
  ladder(codec)[clamp(Math.round(index), topRung(codec))]!;

const LOW_DATA_TOP = 1;
const WEAK_PHONE_TOP = 2;

export function maxRung(codec: string, lowData: boolean, isWeak = false): number {
  const highest = lowData ? LOW_DATA_TOP : topRung(codec);
  return isWeak ? Math.min(highest, WEAK_PHONE_TOP) : highest;
}

/** `upKbps`: the phone's estimate of its upload bandwidth; 0 when unknown. */
export function startRung(
  codec: string,
  { lowData, wifi, upKbps }: { lowData: boolean; wifi: boolean; upKbps: number },
): number {
  const highest = maxRung(codec, lowData);
  if (upKbps > 0 && upKbps < 300) return 0;
  if (upKbps > 0 && upKbps < 1500) return Math.min(highest, 1);
  return Math.min(highest, lowData || !(wifi || upKbps) ? 1 : 2);
}

export const SAMPLE_MS = 2000;
const GOOD_TO_CLIMB = 5;
const BAD_TO_DESCEND = 2;
const CPU_TO_DESCEND = 3;
const HOLD_AFTER_CLIMB_MS = 10_000;
const FIRST_UP_WAIT_MS = 30_000;
const LONGEST_UP_WAIT_MS = 90_000;
const HOLD_AFTER_NETWORK_CHANGE_MS = 15_000;

export interface LadderState {
  codec: string;
  rung: number;
  max: number;
  /** The highest rung that the phone's processor can handle. It never rises again. */
  cpuMax: number;
  /** Numbers of consecutive samples. */
  good: number;
  bad: number;
  cpu: number;
  /** No step up before this time. */
  holdUntil: number;
  /** How long steps up are blocked after the next step down that the network causes. */
  upWait: number;
}

export function newController(codec: string, firstRung: number, ceiling: number): LadderState {
  const max = Math.min(ceiling, topRung(codec));
  const rung = clamp(firstRung, max);
  return { codec, rung, max, cpuMax: max, good: 0, bad: 0, cpu: 0, holdUntil: 0, upWait: FIRST_UP_WAIT_MS };
}

/** The fields used from the statistics of the camera's sender. */
export interface SenderStats {
  timestamp: number;
  packetsSent?: number;
  packetsLost?: number;
  bytesSent?: number;
  /** In seconds. */
  roundTripTime?: number;
  qualityLimitationReason?: string;
}

export interface StatsSample {
  /** In per cent. NaN when unknown, as is `rttMs`. */
  lossPct: number;
  rttMs: number;
  limitedBy?: string;
  sentKbps: number;
  /** The media client rates the connection as a whole as poor. */
  poor: boolean;
}

/** Returns null when there is no earlier report to compare with. */
export function sampleFrom(before: SenderStats | null, now: SenderStats, poor: boolean): StatsSample | null {
  if (!before || now.timestamp <= before.timestamp) return null;
  const grown = (name: 'packetsSent' | 'bytesSent') => Math.max(0, (now[name] ?? 0) - (before[name] ?? 0));
  const sent = grown('packetsSent');
  const lost = Math.max(0, (now.packetsLost ?? Number.NaN) - (before.packetsLost ?? Number.NaN));
  return {
    lossPct: sent + lost === 0 ? 0 : (100 * lost) / (sent + lost),
    rttMs: (now.roundTripTime ?? Number.NaN) * 1000,
    limitedBy: now.qualityLimitationReason,
    sentKbps: (8 * grown('bytesSent')) / (now.timestamp - before.timestamp),
    poor,
  };
}

/** Also true for NaN, so that unknown values pass. */
const isBelow = (value: number, limit: number) => !(value >= limit);

/** Returns the same object when nothing changed. */
export function step(state: LadderState, sample: StatsSample | null, now: number): LadderState {
  if (!sample) return state;
  const { lossPct, rttMs, limitedBy, sentKbps, poor } = sample;
  const next = { ...state, cpu: limitedBy === 'cpu' ? state.cpu + 1 : 0 };

  if (next.cpu >= CPU_TO_DESCEND && state.rung > 0) {
    const rung = state.rung - 1;
    return { ...next, rung, cpuMax: rung, cpu: 0, good: 0, bad: 0, holdUntil: now + state.upWait };
  }

  // The rating also covers received media. Low loss and a short round trip show that sending works.
  const isClean = isBelow(lossPct, 1) && isBelow(rttMs, 400);
  if ((poor && !isClean) || lossPct >= 5 || rttMs >= 1000) {
    next.good = 0;
    next.bad += 1;
    if (next.bad >= BAD_TO_DESCEND && state.rung > 0) {
      next.rung -= 1;
      next.bad = 0;
      next.holdUntil = now + state.upWait;
      next.upWait = Math.min(LONGEST_UP_WAIT_MS, 2 * state.upWait);
    }
    return next;
  }

  const isGood =
    isBelow(lossPct, 1) &&
    isBelow(rttMs, 600) &&
    limitedBy !== 'cpu' &&
    (limitedBy !== 'bandwidth' || isClean) &&
    // A low sending rate, as for a still picture, doesn't show what the network could carry.
    sentKbps >= 0.7 * rungOf(state.codec, state.rung).kbps;
  next.bad = 0;
  next.good = isGood ? state.good + 1 : 0;
  if (next.good >= GOOD_TO_CLIMB && now >= state.holdUntil && state.rung < Math.min(state.max, state.cpuMax)) {
    next.rung += 1;
    next.good = 0;
    next.holdUntil = now + HOLD_AFTER_CLIMB_MS;
  }
  const isSame = (['rung', 'good', 'bad', 'cpu'] as const).every((name) => next[name] === state[name]);
  return isSame ? state : next;
}

/** Steps down, because the speed of the new network is unknown. */
export const afterNetworkChange = (state: LadderState, now: number): LadderState =>
  state.rung > 0
    ? { ...state, rung: state.rung - 1, good: 0, bad: 0, holdUntil: now + HOLD_AFTER_NETWORK_CHANGE_MS }
    : state;
