import { AuthError } from './errors.ts';

const WINDOW = 5 * 60_000;
/** Wrong guesses in that time: at one account from one address, and from one address at all. */
const PER_ACCOUNT = 30;
const PER_ADDRESS = 300;

/** Counts wrong guesses of passwords and tokens. Right ones cost nothing, so busy households are not held up. */
export class Guesses {
  private counts = new Map<string, { wrong: number; until: number }>();

  /**
   * Counts a guess as wrong before it is looked at, so that many at once don't slip through. Throws when there were
   * too many; gives what takes the count back after a right one.
   */
  begin(address: string, account?: string): () => void {
    const now = Date.now();
    if (this.counts.size > 10_000) {
      for (const [key, { until }] of this.counts) if (until <= now) this.counts.delete(key);
    }
    const countOf = (key: string) => {
      const known = this.counts.get(key);
      const count = known && known.until > now ? known : { wrong: 0, until: now + WINDOW };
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
