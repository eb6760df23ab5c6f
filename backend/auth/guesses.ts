import { AuthError } from './errors.ts';

const WINDOW = 5 * 60_000;
/** Wrong guesses in that time: at one account from one address, and from one address at all. */
const PER_ACCOUNT = 30;
const PER_ADDRESS = 300;

/** Counts wrong guesses of passwords and tokens. Right ones cost nothing, so busy households are not held up. */
export class Guesses {
  private counts = new Map<string, { wrong: number; until: number }>();

  constructor(private now: () => number = Date.now) {}

  /** Throws when this caller guessed wrongly too often. */
  check(address: string, account?: string) {
    const full = (key: string, most: number) => {
      const count = this.counts.get(key);
      return count !== undefined && count.until > this.now() && count.wrong >= most;
    };
    if (full(address, PER_ADDRESS) || (account !== undefined && full(`${address} ${account}`, PER_ACCOUNT))) {
      throw new AuthError(429, 'over_request_rate_limit', 'Request rate limit reached');
    }
  }

  wrong(address: string, account?: string) {
    const now = this.now();
    if (this.counts.size > 10_000) {
      for (const [key, { until }] of this.counts) if (until <= now) this.counts.delete(key);
    }
    for (const key of account === undefined ? [address] : [address, `${address} ${account}`]) {
      const count = this.counts.get(key);
      if (count && count.until > now) count.wrong++;
      else this.counts.set(key, { wrong: 1, until: now + WINDOW });
    }
  }
}
