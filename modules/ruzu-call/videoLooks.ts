/** The sizes and bit rates in which videos are sent. */
export interface VideoLook {
  /** The maximum length of the shorter side in pixels. */
  lines: number;
  /** Bit rate of the video without its sound, in bits per second. */
  bitrate: number;
}

/** By quality: saves data, balanced, HD. */
export const VIDEO_LOOKS: readonly VideoLook[] = [
  { lines: 480, bitrate: 650_000 },
  { lines: 720, bitrate: 1_600_000 },
  { lines: 1080, bitrate: 4_000_000 },
];

export const lookOf = (quality: number): VideoLook => VIDEO_LOOKS[quality] ?? VIDEO_LOOKS[1]!;

/** Encoders don't keep exactly to a bit rate, and an already compressed video should not be encoded again. */
export const isLight = ({ bitrate }: VideoLook, rate: number): boolean => rate <= 1.25 * bitrate;

const SMOOTH = 30;

/** Encoders only accept even sizes. Returns undefined when the video is small enough. */
export function sizeFor({ lines }: VideoLook, width: number, height: number) {
  const shorter = Math.min(width, height);
  if (shorter <= lines) return undefined;
  const even = (length: number) => 2 * Math.max(1, Math.round((length * lines) / shorter / 2));
  return { width: even(width), height: even(height), fit: 'fill' as const };
}

/** Limits the frame rate: 60 frames a second cost twice the data of 30 and hardly look better. */
export const framesFor = (rate: number): number | undefined => (rate > SMOOTH + 1 ? SMOOTH : undefined);
