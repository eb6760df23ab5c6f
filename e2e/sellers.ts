/** Gives people a shop and a wallet without a walk through the screens. */
import type { Page } from 'playwright-core';
import { pageScript } from '../tests/pageScript.ts';
import { openQuietPage } from './screen.ts';
import type * as Seller from './seller.page.ts';
import type { Person, World } from './world.ts';

declare const facilities: typeof Seller;
type Profile = Parameters<typeof Seller.openShop>[1];

/** A page beside the app, with the same account. */
async function beside<T>(world: World, { context }: Person, work: (page: Page) => Promise<T>): Promise<T> {
  const page = await context.newPage();
  await openQuietPage(page, world.url);
  await page.addScriptTag({ content: await pageScript('e2e/seller.page.ts') });
  const result = await work(page);
  await page.close();
  return result;
}

/** Gives the products in the order of the offers. */
export const openShop = (world: World, seller: Person, profile: Profile, offers: Seller.Offer[]) =>
  beside(world, seller, (page) =>
    page.evaluate(([id, profile, offers]) => facilities.openShop(id, profile, offers), [
      seller.id,
      profile,
      offers,
    ] as const),
  );

export const openWallet = (world: World, person: Person) =>
  beside(world, person, (page) =>
    page.evaluate(([id, phone]) => facilities.openWallet(id, phone), [person.id, `+237${person.number}`] as const),
  );
