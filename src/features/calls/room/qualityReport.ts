/**
 * Summarises the camera quality of a one-to-one call. The backend collects it per phone model, to find models that need
 * other settings.
 */
import { callProcedure } from '@/foundation/backend/procedure';
import { isOnWifi } from '@/media/dataMode';
import { device } from '@/platform/device';
import { type LadderState, SAMPLE_MS, type StatsSample } from './ladder';
import { isWeakPhone } from './roomOptions';

const FEWEST_SAMPLES = 5;
/** The backend distinguishes the reporting builds by this number. */
const APP = 31;

export interface EncoderStats {
  framesPerSecond?: number;
  frameWidth?: number;
  frameHeight?: number;
  encoderImplementation?: string;
}

interface QualityTotals {
  n: number;
  kbps: number;
  fps: number;
  w: number;
  h: number;
  cpu: number;
  bw: number;
  loss: number;
  rtt: number;
  codec: string;
  rung: number;
  impl: string;
}

export const NO_TOTALS: QualityTotals = {
  n: 0,
  kbps: 0,
  fps: 0,
  w: 0,
  h: 0,
  cpu: 0,
  bw: 0,
  loss: 0,
  rtt: 0,
  codec: '',
  rung: 0,
  impl: '',
};

const known = (value: number) => (Number.isNaN(value) ? 0 : value);

export function addSample(
  totals: QualityTotals,
  sample: StatsSample,
  stats: EncoderStats,
  { codec, rung }: Pick<LadderState, 'codec' | 'rung'>,
): QualityTotals {
  return {
    n: totals.n + 1,
    kbps: totals.kbps + sample.sentKbps,
    fps: totals.fps + (stats.framesPerSecond ?? 0),
    w: stats.frameWidth ?? totals.w,
    h: stats.frameHeight ?? totals.h,
    cpu: totals.cpu + (sample.limitedBy === 'cpu' ? 1 : 0),
    bw: totals.bw + (sample.limitedBy === 'bandwidth' ? 1 : 0),
    loss: totals.loss + known(sample.lossPct),
    rtt: totals.rtt + known(sample.rttMs),
    codec,
    rung,
    impl: stats.encoderImplementation ?? totals.impl,
  };
}

const toTenth = (value: number) => Math.round(10 * value) / 10;

/** Returns null when the call was too short for useful averages. */
export function qualityLog(totals: QualityTotals, phone = device, isWeak = isWeakPhone, wifi = isOnWifi()) {
  const { n, codec, impl, rung, w, h } = totals;
  if (n < FEWEST_SAMPLES) return null;
  return {
    model: phone.model,
    os: phone.systemVersion,
    gb: toTenth(phone.totalMemory / 1e9),
    codec,
    impl,
    rung,
    secs: (n * SAMPLE_MS) / 1000,
    kbps: toTenth(totals.kbps / n),
    fps: toTenth(totals.fps / n),
    w,
    h,
    cpuPct: Math.round((100 * totals.cpu) / n),
    bwPct: Math.round((100 * totals.bw) / n),
    loss: toTenth(totals.loss / n),
    rtt: Math.round(totals.rtt / n),
    wifi,
    weak: isWeak,
    app: APP,
  };
}

export function reportQuality(totals: QualityTotals): void {
  const d = qualityLog(totals);
  if (d) callProcedure('log_call_quality', { d }).catch(() => {});
}
