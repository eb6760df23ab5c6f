/**
 * Samples the camera's sender in a one-to-one call, to adapt the video quality to the network and to restart a stalled
 * encoder.
 */
import type { LocalVideoTrack, Room } from 'livekit-client';
import { device } from '@/platform/device';
import type { Camera } from './camera';
import { SAMPLE_MS, type SenderStats, type StatsSample, sampleFrom, step } from './ladder';
import { addSample, type EncoderStats, NO_TOTALS, reportQuality } from './qualityReport';
import { isWeakPhone } from './roomOptions';
import { hasWeakLink } from './roomState';

const STILL_TICKS = 4;
const MOST_RESTARTS = 3;

type Outbound = SenderStats & EncoderStats & { framesEncoded?: number };

/** The statistics of the first video stream that is sent, together with what its receiver reported. */
async function outbound(track: LocalVideoTrack | null): Promise<Outbound | null> {
  const report = await track?.sender?.getStats();
  let sent: (Outbound & { remoteId?: string }) | null = null;
  report?.forEach((entry) => {
    if (entry.type === 'outbound-rtp') sent ??= entry;
  });
  if (!sent) return null;
  const { remoteId, ...own } = sent as Outbound & { remoteId?: string };
  const told = remoteId ? report!.get(remoteId) : undefined;
  return { packetsLost: told?.packetsLost, roundTripTime: told?.roundTripTime, ...own };
}

/** Frames encoded so far, summed over all sizes of the video, since a size that nobody watches is paused. */
export async function encodedFrames(camera: Camera): Promise<number | undefined> {
  let frames: number | undefined;
  const report = await camera.state.get().track?.sender?.getStats();
  report?.forEach((entry) => {
    if (entry.type === 'outbound-rtp' && entry.framesEncoded !== undefined)
      frames = (frames ?? 0) + entry.framesEncoded;
  });
  return frames;
}

function diagnosis(camera: Camera, stats: Outbound, sample: StatsSample | null): string {
  const { codec, rung } = camera.controller()!;
  const known = (value: number | undefined, digits: number) =>
    value === undefined || Number.isNaN(value) ? '-' : value.toFixed(digits);
  return [
    codec,
    `r${rung}`,
    `${stats.frameWidth ?? '?'}x${stats.frameHeight ?? '?'}`,
    `${Math.round(stats.framesPerSecond ?? 0)}fps`,
    `${Math.round(sample?.sentKbps ?? 0)}kb/s`,
    `lim:${stats.qualityLimitationReason ?? '-'}`,
    `loss:${known(sample?.lossPct, 1)}%`,
    `rtt:${known(sample?.rttMs, 0)}`,
    stats.encoderImplementation ?? '',
    isWeakPhone ? 'weak' : 'std',
    `${(device.totalMemory / 1e9).toFixed(1)}GB`,
  ].join(' ');
}

/** Runs until the returned function is called, which also reports the call's quality to the backend. */
export function watchQuality(
  room: Room,
  camera: Camera,
  isHeld: () => boolean,
  tell: (diagnosis: string) => void,
): () => void {
  let totals = NO_TOTALS;
  let before: Outbound | null = null;
  let stillTicks = 0;
  let restarts = 0;
  let isBusy = false;

  async function tick() {
    const state = camera.controller();
    if (!state || isHeld()) return;
    const stats = await outbound(camera.state.get().track);
    if (!stats) return;
    const isStill = stats.framesEncoded !== undefined && stats.framesEncoded === before?.framesEncoded;
    stillTicks = isStill && camera.isWanted() ? stillTicks + 1 : 0;
    if (stillTicks >= STILL_TICKS && restarts < MOST_RESTARTS) {
      stillTicks = 0;
      restarts += 1;
      camera.restartIfNeeded();
      return;
    }
    const sample = sampleFrom(before, stats, hasWeakLink(room.localParticipant));
    before = stats;
    // A restart may have replaced this controller while the statistics were read.
    if (camera.controller() !== state) return;
    const next = step(state, sample, Date.now());
    camera.setController(next);
    if (sample) totals = addSample(totals, sample, stats, next);
    tell(diagnosis(camera, stats, sample));
    await camera.fitSender();
  }

  const timer = setInterval(() => {
    if (isBusy) return;
    isBusy = true;
    tick()
      .catch(() => {})
      .finally(() => {
        isBusy = false;
      });
  }, SAMPLE_MS);
  return () => {
    clearInterval(timer);
    reportQuality(totals);
  };
}
