import { type PrivateReplyQuote, textOf } from '@/messages/contents';

const LONGEST = 200;

/** The quote that another screen handed over as JSON; null when it is none. */
export function readPrivateQuote(text: string | undefined): PrivateReplyQuote | null {
  try {
    const { g, n, t } = JSON.parse(text ?? '') as Record<string, unknown>;
    return typeof t === 'string' ? { g: textOf(g), n: textOf(n), t: t.slice(0, LONGEST) } : null;
  } catch {
    return null;
  }
}
