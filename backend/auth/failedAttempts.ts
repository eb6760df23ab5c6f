import { AuthError } from './errors.ts';

const WINDOW_MS = 5 * 60_000;
/** Failed attempts allowed per window: for one account from one IP address, and for one IP address in total. */
const PER_ACCOUNT = 30;
const PER_ADDRESS = 300;

/**
 * Rate limits failed attempts with passwords and tokens. Successful ones don't count, so that busy households are not
 * blocked.
 */
export class FailedAttempts {
  private counts = new Map<string, { wrong: number; until: number }>();

  /**
   * Counts an attempt as failed before it is checked, so that parallel attempts cannot exceed the limit. Throws after
   * too many failures. After a success, call the returned function to undo the count.
   */
  begin(address: string, account?: string): () => void {
    const now = Date.now();
    if (this.counts.size > 10_000) {
      for (const [key, { until }] of this.counts) if (until <= now) this.counts.delete(key);
    }
    const countOf = (key: string) => {
      const known = this.counts.get(key);
      const count = known && known.until > now ? known : { wrong: 0, until: now + WINDOW_MS };
      this.counts.set(key, count);
      return count;
    };
    const counts = [{ count: countOf(address), most: PER_ADDRESS }];
    if (account !== undefined) counts.push({ count: countOf(`${address} ${account}`), most: PER_ACCOUNT });
    if (counts.some(({ count, most }) => count.wrong >= most)) {
      throw new AuthError(429, 'over_request_rate_limit', 'Request rate limit reached');
    }
    for (const { count } of counts) count.wrong++;
    return () => {
      for (const { count } of counts) count.wrong--;
    };
  }
}
