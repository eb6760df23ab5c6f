import { latinDigits } from '@/foundation/text/digits';

/**
 * Whether the typed text is part of this phone number. Ignores the spaces and separators with which numbers are shown.
 */
export const numberContains = (phone: string | null, typed: string): boolean =>
  !!phone?.includes(latinDigits(typed).replace(/[\s().-]/g, '') || typed);
