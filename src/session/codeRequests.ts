/** Rate limit for sign-in codes, per phone number. Owns the log of the requests that were accepted on this device. */
import { useCallback, useEffect, useState } from 'react';
import { keyValue } from '@/platform/keyValue';

const CODE_MAX_PER_HOUR = 5;
const CODE_COOLDOWN_S = 60;

const LOG_KEY = 'ruzuvavi.codeRequests';
const HOUR = 3_600_000;
const COOLDOWN = CODE_COOLDOWN_S * 1000;
const CODE_VALID = 600_000;
/**
 * If the clock was set back, logged times may lie in the future. Those further ahead than this are ignored, because
 * they would lock the number out.
 */
const AHEAD = 60_000;

interface CodeWait {
  seconds: number;
  why: 'hourly' | 'cooldown' | null;
}

/** Request times in ms, by phone number. */
type CodeRequestLog = Record<string, number[]>;

export function parseLog(text: string | null): CodeRequestLog {
  try {
    const value: unknown = JSON.parse(text ?? '{}');
    if (typeof value !== 'object' || value === null || Array.isArray(value)) return {};
    return Object.fromEntries(
      Object.entries(value)
        .filter(([, times]) => Array.isArray(times))
        .map(([phone, times]) => [phone, times.filter((time: unknown) => typeof time === 'number')]),
    );
  } catch {
    return {};
  }
}

export function waitFor(times: readonly number[], now: number): CodeWait {
  const recent = times.filter((time) => time > now - HOUR && time <= now + AHEAD);
  if (recent.length >= CODE_MAX_PER_HOUR) {
    return { seconds: Math.max(1, Math.ceil((Math.min(...recent) + HOUR - now) / 1000)), why: 'hourly' };
  }
  const seconds = Math.ceil((Math.max(0, ...recent) + COOLDOWN - now) / 1000);
  return seconds > 0 ? { seconds, why: 'cooldown' } : { seconds: 0, why: null };
}

export function withRequest(log: CodeRequestLog, phone: string, now: number): CodeRequestLog {
  const kept = Object.entries({ ...log, [phone]: [...(log[phone] ?? []), now] })
    .map(([number, times]) => [number, times.filter((time) => time > now - HOUR)] as const)
    .filter(([, times]) => times.length > 0);
  return Object.fromEntries(kept);
}

/** How long to wait before the next request. An unreadable log doesn't lock anybody out. */
export async function codeWait(phone: string, now = Date.now()): Promise<CodeWait> {
  const text = await keyValue.getItem(LOG_KEY).catch(() => null);
  return waitFor(parseLog(text)[phone] ?? [], now);
}

/** Whether this device asked for a code that is still valid. */
export async function isCodeValid(phone: string, now = Date.now()): Promise<boolean> {
  const text = await keyValue.getItem(LOG_KEY).catch(() => null);
  return (parseLog(text)[phone] ?? []).some((time) => time > now - CODE_VALID && time <= now + AHEAD);
}

export async function noteCodeRequest(phone: string, now = Date.now()): Promise<void> {
  try {
    const log = parseLog(await keyValue.getItem(LOG_KEY));
    await keyValue.setItem(LOG_KEY, JSON.stringify(withRequest(log, phone, now)));
  } catch {}
}

/** The remaining wait for a phone number, updated every second. */
export function useCodeWait(phone: string | null) {
  const [view, setView] = useState<{ phone: string | null; until: number; why: CodeWait['why'] }>();
  const [now, setNow] = useState(Date.now);

  const refresh = useCallback(async (): Promise<CodeWait> => {
    if (!phone) return { seconds: 0, why: null };
    const wait = await codeWait(phone);
    const time = Date.now();
    setNow(time);
    setView({ phone, until: time + wait.seconds * 1000, why: wait.why });
    return wait;
  }, [phone]);

  useEffect(() => {
    refresh();
  }, [refresh]);

  const left = phone && view?.phone === phone ? Math.max(0, Math.ceil((view.until - now) / 1000)) : 0;
  const isActive = left > 0;
  useEffect(() => {
    if (!isActive) return;
    const ticker = setInterval(() => setNow(Date.now()), 1000);
    return () => clearInterval(ticker);
  }, [isActive]);

  return { left, why: left > 0 && view ? view.why : null, refresh };
}
