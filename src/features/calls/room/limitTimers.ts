/** Timers that end a call when it reaches its time limit, or when the user has been alone in it for too long. */
import { useCallback, useEffect, useRef, useState } from 'react';
import { RuzuCall } from '@/foundation/phone/companion';
import type { CallLimits } from '../limits';
import { useLatest } from './useLatest';

const CHECK_MS = 5000;
const WARN_MS = 300_000;
const NEAR_END_MS = 120_000;
const MINUTE_MS = 60_000;

/** The minutes left if a warning is due, "over" when the time is up, otherwise null. */
export function timeLeft(deadline: number | null, now: number): number | 'over' | null {
  if (deadline === null) return null;
  const left = deadline - now;
  if (left <= 0) return 'over';
  return left <= WARN_MS ? Math.ceil(left / MINUTE_MS) : null;
}

interface Loneliness {
  /** Null while others are in the call. */
  since: number | null;
  hadCompany: boolean;
}

export const NOT_ALONE: Loneliness = { since: null, hadCompany: false };

export const lonelyStep = (state: Loneliness, people: number, now: number): Loneliness =>
  people > 0 ? { since: null, hadCompany: true } : { ...state, since: state.since ?? now };

export function isAloneTooLong(
  { since, hadCompany }: Loneliness,
  limits: Pick<CallLimits, 'aloneMinutes' | 'waitAloneMinutes'>,
  now: number,
): boolean {
  const minutes = hadCompany ? limits.aloneMinutes : limits.waitAloneMinutes;
  return since !== null && minutes > 0 && now - since >= minutes * MINUTE_MS;
}

/** Also checks on each tick of the phone's call service, because timers don't run in the background. */
function useChecks(isActive: boolean, check: () => void): void {
  const latest = useLatest(check);
  useEffect(() => {
    if (!isActive) return;
    const run = () => latest.current();
    run();
    const timer = setInterval(run, CHECK_MS);
    const ticks = RuzuCall.onCallTick(run);
    return () => {
      clearInterval(timer);
      ticks.remove();
    };
  }, [isActive, latest]);
}

/** `limits`: as they came with the access. The countdown starts when they arrive, and new access restarts it. */
export function useCallTimeLimit(limits: unknown, isActive: boolean, onTimeUp: () => void) {
  const [minutes, setMinutes] = useState<number | null>(null);
  const deadline = useRef<number | null>(null);
  const hasFired = useRef(false);
  const secondsLeft = (limits as { secondsLeft?: number | null } | null | undefined)?.secondsLeft;

  // biome-ignore lint/correctness/useExhaustiveDependencies(limits): new access restarts the countdown, even with the same value.
  useEffect(() => {
    deadline.current = typeof secondsLeft === 'number' ? Date.now() + 1000 * secondsLeft : null;
    hasFired.current = false;
  }, [limits, secondsLeft]);

  useChecks(isActive, () => {
    if (hasFired.current) return;
    const left = timeLeft(deadline.current, Date.now());
    setMinutes(left === 'over' ? null : left);
    if (left !== 'over') return;
    hasFired.current = true;
    onTimeUp();
  });

  return {
    warnMinutes: isActive ? minutes : null,
    /** True shortly before the limit: if the backend ends the call now, the time limit is the reason. */
    nearEnd: useCallback(() => deadline.current !== null && Date.now() > deadline.current - NEAR_END_MS, []),
  };
}

export function useAloneTimer(isActive: boolean, people: () => number, limits: CallLimits, onAlone: () => void): void {
  const state = useRef(NOT_ALONE);
  const hasFired = useRef(false);
  useEffect(() => {
    if (isActive) return;
    state.current = NOT_ALONE;
    hasFired.current = false;
  }, [isActive]);
  useChecks(isActive, () => {
    const now = Date.now();
    state.current = lonelyStep(state.current, people(), now);
    if (hasFired.current || !isAloneTooLong(state.current, limits, now)) return;
    hasFired.current = true;
    onAlone();
  });
}
