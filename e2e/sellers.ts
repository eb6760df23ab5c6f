/** Sets up shops and wallets without going through the screens. */
import type { Page } from 'playwright-core';
import { pageScript } from '../tests/pageScript.ts';
import { openBlankPage, untilCached } from './screen.ts';
import type * as Seller from './seller.page.ts';
import type { Person, World } from './world.ts';

declare const facilities: typeof Seller;
type Profile = Parameters<typeof Seller.openShop>[1];

/** Runs `work` in a second page of the person's browser, signed in but without the app. */
async function beside<T>(world: World, person: Person, work: (page: Page) => Promise<T>): Promise<T> {
  await untilCached(person.page);
  const page = await person.context.newPage();
  await openBlankPage(page, world.url);
  await page.addScriptTag({ content: await pageScript('e2e/seller.page.ts') });
  const result = await work(page);
  await page.close();
  return result;
}

/** Resolves to the product IDs in the order of `offers`. */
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
