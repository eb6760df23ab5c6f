/**
 * The size and time limits of media, and the check before sending. The backend can change five of the limits. Its last
 * response is stored on the device, so that it also applies without a network.
 */

import { callProcedure } from '@/foundation/backend/procedure';
import { RuzuCall } from '@/foundation/phone/companion';
import type { Dictionary } from '@/i18n/en';
import { keyValue } from '@/platform/keyValue';

const MB = 1_048_576;

export const MEDIA_DEFAULTS = {
  /** Longest side in pixels and JPEG quality of a sent photo, by data mode, and for a photo sent in HD. */
  photoMaxSide: 1600,
  photoQuality: 0.72,
  photoSaverSide: 1280,
  photoSaverQuality: 0.6,
  photoHighSide: 2560,
  photoHighQuality: 0.85,
  photoHdSide: 4096,
  photoHdQuality: 0.9,
  imageMaxBytes: 16 * MB,
  /** Side length of the square pictures of people, groups, channels and products. */
  avatarMaxSide: 512,
  videoMaxMs: 90_000,
  videoMaxBytes: 50 * MB,
  statusVideoMaxMs: 60_000,
  roundVideoMaxMs: 60_000,
  roundVideoMaxBytes: 12 * MB,
  /** In bits per second. */
  voiceBitrate: 32_000,
  voiceMaxMs: 900_000,
  documentMaxBytes: 50 * MB,
  /** Applies to all files on a device that can't split files. */
  singleObjectMaxBytes: 20 * MB,
};

export type MediaLimits = typeof MEDIA_DEFAULTS;

/** The limits that the backend can change: its name, the name here, the factor between them, and the accepted range. */
const MEDIA_CONFIG_KEYS: [name: string, limit: keyof MediaLimits, factor: number, least: number, most: number][] = [
  ['media_video_max_seconds', 'videoMaxMs', 1000, 15, 3600],
  ['media_video_max_mb', 'videoMaxBytes', MB, 5, 2048],
  ['media_document_max_mb', 'documentMaxBytes', MB, 5, 2048],
  ['media_voice_max_minutes', 'voiceMaxMs', 60_000, 1, 120],
  ['media_status_video_max_seconds', 'statusVideoMaxMs', 1000, 10, 300],
];

function numberOf(value: unknown): number {
  if (typeof value === 'string' && value.trim()) return Number(value);
  return typeof value === 'number' ? value : Number.NaN;
}

export function applyOverrides(answer: unknown, base: MediaLimits = MEDIA_DEFAULTS): MediaLimits {
  const limits = { ...base };
  const given = (typeof answer === 'object' && answer !== null ? answer : {}) as Record<string, unknown>;
  for (const [name, limit, factor, least, most] of MEDIA_CONFIG_KEYS) {
    const value = numberOf(given[name]);
    if (value >= least && value <= most) limits[limit] = Math.round(value * factor);
  }
  return limits;
}

const STORED = 'ruzuvavi.mediaLimits.v1';
const REFRESH_MS = 6 * 3_600_000;
const RETRY_MS = 600_000;

let limits = MEDIA_DEFAULTS;
let refreshedAt = 0;
let triedAt = 0;

const stored = keyValue
  .getItem(STORED)
  .then((text) => {
    const { at, raw } = JSON.parse(text ?? '{}');
    limits = applyOverrides(raw);
    // A time in the future comes from a clock that was wrong.
    if (at <= Date.now()) refreshedAt = at;
  })
  .catch(() => {});

async function refresh() {
  await stored;
  if (Date.now() - refreshedAt <= REFRESH_MS) return;
  const raw = await callProcedure<unknown>('media_limits');
  limits = applyOverrides(raw);
  refreshedAt = Date.now();
  await keyValue.setItem(STORED, JSON.stringify({ at: refreshedAt, raw }));
}

/** Returns the limits as they are known now. If they are old, this also requests new ones in the background. */
export function mediaLimits(): MediaLimits {
  const now = Date.now();
  if (now - refreshedAt > REFRESH_MS && now - triedAt > RETRY_MS) {
    triedAt = now;
    refresh().catch(() => {});
  }
  return limits;
}

// What the companion module can do on this device.
export const canSplitFiles = () => RuzuCall.available;
export const canLockFiles = () => RuzuCall.available;
export const canCompressVideo = () => RuzuCall.canCompressVideo;
export const canTrimVideo = () => RuzuCall.canTrimVideo;

export interface SendCandidate {
  kind: 'image' | 'video' | 'voice' | 'file';
  /** 0 or undefined when the size is unknown. */
  bytes?: number;
  ms?: number;
  round?: boolean;
  status?: boolean;
  /** The medium has already been compressed. */
  prepared?: boolean;
  canCompress?: boolean;
  canSplit?: boolean;
}

export type SendRefusal =
  | { why: 'videoTooLong' | 'statusVideoTooLong'; maxMs: number; ms: number }
  | { why: 'fileTooBig'; maxBytes: number; bytes: number };

/** Ends a flow when its medium is too big to send. */
export class MediaTooBigError extends Error {
  override name = 'MediaTooBigError';
  constructor(readonly why: SendRefusal) {
    super('too big');
  }
}

function maxBytesOf({ kind, round }: SendCandidate, limits: MediaLimits): number {
  if (kind === 'video') return round ? limits.roundVideoMaxBytes : limits.videoMaxBytes;
  return kind === 'image' ? limits.imageMaxBytes : limits.documentMaxBytes;
}

/** Returns null when the medium may be sent. */
export function checkSend(medium: SendCandidate, limits: MediaLimits): SendRefusal | null {
  const { kind, bytes = 0, ms = 0, round, status, prepared, canCompress, canSplit = true } = medium;
  if (kind === 'voice') return null;
  if (kind === 'video' && !round) {
    const maxMs = status ? limits.statusVideoMaxMs : limits.videoMaxMs;
    // Recorders stop slightly late.
    if (ms > maxMs + 1000) return { why: status ? 'statusVideoTooLong' : 'videoTooLong', maxMs, ms };
  }
  // The final size of a video is only known after its compression.
  if (kind === 'video' && canCompress && !prepared) return null;
  const most = maxBytesOf(medium, limits);
  const maxBytes = canSplit ? most : Math.min(most, limits.singleObjectMaxBytes);
  return bytes > maxBytes ? { why: 'fileTooBig', maxBytes, bytes } : null;
}

export const mbOf = (bytes: number) => Math.max(1, Math.round(bytes / MB));

function textOf(t: Dictionary, refusal: SendRefusal): string {
  switch (refusal.why) {
    case 'videoTooLong':
      return t.mediaVideoTooLong(Math.round(refusal.maxMs / 1000));
    case 'statusVideoTooLong':
      return t.mediaStatusVideoTooLong(Math.round(refusal.maxMs / 1000));
    case 'fileTooBig':
      return t.mediaFileTooBig(mbOf(refusal.maxBytes));
  }
}

export function tooBigText(t: Dictionary, refusal: SendRefusal, leftOut = 1, chosen = 1): string {
  const text = textOf(t, refusal);
  return chosen > 1 && leftOut > 0 ? `${text}\n\n${t.mediaSkipped(leftOut)}` : text;
}
