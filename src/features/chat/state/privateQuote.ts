import { cutText } from '@/foundation/text/cutText';
import { type PrivateReplyQuote, textOf } from '@/messages/contents';

export const LONGEST_QUOTE = 200;

/** The quote that another screen handed over as JSON; null when it is none. */
export function readPrivateQuote(text: string | undefined): PrivateReplyQuote | null {
  try {
    const { g, n, t } = JSON.parse(text ?? '') as Record<string, unknown>;
    return typeof t === 'string' ? { g: textOf(g), n: textOf(n), t: cutText(t, LONGEST_QUOTE) } : null;
  } catch {
    return null;
  }
}
