import type { Dictionary } from '@/i18n/en';
import { MediaTooBigError, tooBigText } from '@/media/limits';

export const whyNotPosted = (error: unknown, t: Dictionary): string =>
  error instanceof MediaTooBigError ? tooBigText(t, error.why) : t.statusPostFailed;
