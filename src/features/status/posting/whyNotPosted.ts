import type { Dictionary } from '@/i18n/en';
import { MediaTooBigError, tooBigText } from '@/media/limits';
import { NobodyChosenError } from '../service';

export function whyNotPosted(error: unknown, t: Dictionary): string {
  if (error instanceof NobodyChosenError) return `${t.statusPrivacy}: ${t.visNobody}`;
  return error instanceof MediaTooBigError ? tooBigText(t, error.why) : t.statusPostFailed;
}
