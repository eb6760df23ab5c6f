import type { Dictionary } from '@/i18n/en';
import { labelled } from '@/i18n/labelled';
import { MediaTooBigError, tooBigText } from '@/media/limits';
import { NobodyChosenError } from '../service';

export function whyNotPosted(error: unknown, t: Dictionary, lang: string): string {
  if (error instanceof NobodyChosenError) return labelled(t.statusPrivacy, t.visNobody, lang);
  return error instanceof MediaTooBigError ? tooBigText(t, error.why) : t.statusPostFailed;
}
