import { type PrivateReplyQuote, textOf } from '@/bubbles/contents';
import { cutText } from '@/foundation/text/cutText';

export const LONGEST_QUOTE = 200;

/** Parses the quote that another screen passed as JSON; null if it is invalid. */
export function readPrivateQuote(text: string | undefined): PrivateReplyQuote | null {
  try {
    const { g, n, t } = JSON.parse(text ?? '') as Record<string, unknown>;
    return typeof t === 'string' ? { g: textOf(g), n: textOf(n), t: cutText(t, LONGEST_QUOTE) } : null;
  } catch {
    return null;
  }
}
