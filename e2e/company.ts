/** The payment company in walks with real payments. It approves and delivers nothing until the walk says so. */
import { after, before } from 'node:test';
import { Company, type Transfer } from '../tests/rules/liveMoney.ts';
import { until } from './screen.ts';
import type { World } from './world.ts';

export const company = new Company();
company.delay = () => Number.POSITIVE_INFINITY;
before(async () => {
  await company.start();
  Object.assign(process.env, { PAY_URL: company.url, PAY_KEY: 'company-key' });
});
after(() => company.close());

/**
 * Ends the deposits or payouts that the company has received, and waits for one if there is none: the app shows the next
 * step of a payment as soon as the database has it, and only then the backend asks the company.
 */
export async function end(way: Transfer['way']): Promise<void> {
  await until(`the company receives one of the ${way}`, async () => company.isBusy(way));
  company.endAll();
}

/** Lets the backend ask about all payments that are due, as it does every minute, until `holds`. */
export const movePayments = (world: World, what: string, holds: () => Promise<unknown>): Promise<void> =>
  until(what, async () => {
    if (await holds()) return true;
    await fetch(`${world.url}/functions/v1/ruzu-pay`, { method: 'POST', body: '{}' });
    await new Promise((resolve) => setTimeout(resolve, 500));
  });
