/** The waveform of a voice note, sent with the message: one digit for each bar, 9 for the loudest. */
const WAVE_BARS = 40;

const SILENCE = -160;

/** Maps the top 50 dB to the digits; quieter sounds can't be heard. */
const digitOf = (level: number): number => Math.min(9, Math.max(0, Math.round(((level + 50) / 50) * 9)));

/** Takes levels in dB, from -160 to 0. */
export function toWave(levels: readonly number[], bars = WAVE_BARS): string {
  if (!levels.length) return '';
  const { length } = levels;
  return Array.from({ length: bars }, (_, bar) => {
    const start = Math.min(length - 1, Math.floor((bar * length) / bars));
    const end = Math.max(start + 1, Math.floor(((bar + 1) * length) / bars));
    return digitOf(Math.max(SILENCE, ...levels.slice(start, end)));
  }).join('');
}

/** The last levels of a running recording, newest last. */
export function liveBars(levels: readonly number[], count = 28): number[] {
  const last = levels.slice(-count);
  return [...Array<number>(count - last.length).fill(SILENCE), ...last].map(digitOf);
}

/** The waveform of a message; null if it can't be drawn. */
export const readWave = (wave: unknown): string | null =>
  typeof wave === 'string' && /^\d{8,64}$/.test(wave) ? wave : null;
