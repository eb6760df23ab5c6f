/** Short labels for durations and file sizes. */
import { formatNumber } from '@/foundation/text/money';
import { inUnit } from '@/foundation/text/units';

const two = (value: number) => String(value).padStart(2, '0');

export function durationLabel(ms: number): string {
  const seconds = Math.max(0, Math.round(ms / 1000));
  const minutes = Math.floor(seconds / 60);
  const rest = two(seconds % 60);
  return minutes < 60 ? `${minutes}:${rest}` : `${Math.floor(minutes / 60)}:${two(minutes % 60)}:${rest}`;
}

/** Empty when the size is unknown. */
export function sizeLabel(bytes: number | null | undefined, lang: string): string {
  if (!bytes) return '';
  if (bytes < 1024) return inUnit(String(bytes), 'B', lang);
  if (bytes < 1_048_576) return inUnit(String(Math.round(bytes / 1024)), 'KB', lang);
  return inUnit(formatNumber(bytes / 1_048_576, lang, 1, 1), 'MB', lang);
}
