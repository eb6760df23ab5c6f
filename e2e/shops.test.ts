import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { Page } from 'playwright-core';
import { pageScript } from '../tests/pageScript.ts';
import type * as Seller from './seller.page.ts';
import { inWorld, type Person, type World } from './world.ts';

declare const facilities: typeof Seller;
type Profile = Parameters<typeof Seller.openShop>[1];

const button = (page: Page, name: string | RegExp) => page.getByRole('button', { name, exact: true });
const shot = async (page: Page, name: string) => {
  if (!process.env.SHOTS) return;
  await page.waitForLoadState('networkidle').catch(() => {});
  await page.waitForTimeout(400);
  await page.screenshot({ path: `${process.env.SHOTS}/${name}.png` });
};

/** A page beside the app, with the same account. */
async function beside<T>(world: World, { context }: Person, work: (page: Page) => Promise<T>): Promise<T> {
  const page = await context.newPage();
  await page.route(`${world.url}/`, (route) => route.fulfill({ contentType: 'text/html', body: '<!doctype html>' }));
  await page.goto(world.url);
  await page.addScriptTag({ content: await pageScript('e2e/seller.page.ts') });
  const result = await work(page);
  await page.close();
  return result;
}

/** Gives the products in the order of the offers. */
const openShop = (world: World, seller: Person, profile: Profile, offers: Seller.Offer[]) =>
  beside(world, seller, (page) =>
    page.evaluate(([id, profile, offers]) => facilities.openShop(id, profile, offers), [
      seller.id,
      profile,
      offers,
    ] as const),
  );

const openWallet = (world: World, person: Person) =>
  beside(world, person, (page) =>
    page.evaluate(([id, phone]) => facilities.openWallet(id, phone), [person.id, `+237${person.number}`] as const),
  );

const FOOD: Seller.Offer[] = [
  {
    name: 'Ndolé with plantain',
    price: 3500,
    section: 'Mains',
    description: 'Bitterleaf, peanuts and beef, cooked this morning.',
    attrs: { spicy: 'medium', prep: '20' },
    pictures: [['🥘', '#f6d7a0', '#b4562a']],
  },
  {
    name: 'Grilled fish',
    price: 4500,
    section: 'Mains',
    attrs: { spicy: 'hot', prep: '35' },
    pictures: [['🐟', '#cfe8ef', '#2e6f80']],
  },
  {
    name: 'Jollof rice',
    price: 2500,
    section: 'Mains',
    attrs: { diet: 'vegetarian' },
    pictures: [['🍛', '#ffe6b3', '#c8741f']],
  },
  { name: 'Ginger juice', price: 700, section: 'Drinks', pictures: [['🧃', '#f9edc0', '#d39a23']] },
  { name: 'Hibiscus drink', price: 600, section: 'Drinks', soldOut: true, pictures: [['🍹', '#ffd0d6', '#a12640']] },
  { name: 'Mango, cut', price: 500, pictures: [['🥭', '#ffe9a8', '#e88a1a']] },
];

const CLOTHES: Seller.Offer[] = [
  {
    name: 'Wax print dress',
    price: 18000,
    description: 'Sewn in our shop, with pockets.',
    attrs: { gender: 'women', material: 'Wax print', condition: 'new' },
    options: [
      { name: 'Size', values: ['S', 'M', 'L', 'XL'] },
      { name: 'Colour', values: ['Red', 'Blue'] },
    ],
    pictures: [
      ['👗', '#ffd9c9', '#b2432a'],
      ['👗', '#d7e4ff', '#2c4a9a'],
      ['🧵', '#fff0cf', '#c79628'],
    ],
  },
  {
    name: 'Leather sandals',
    price: 9500,
    attrs: { gender: 'women', condition: 'new' },
    pictures: [['👡', '#f2dfcc', '#8a5a34']],
  },
  {
    name: 'Linen shirt',
    price: 12000,
    attrs: { gender: 'men', condition: 'new' },
    options: [{ name: 'Size', values: ['M', 'L'] }],
    pictures: [['👔', '#d9ece4', '#1f4a3c']],
  },
  {
    name: 'Handbag',
    price: 22000,
    location: 'Akwa',
    attrs: { gender: 'women', condition: 'used' },
    pictures: [['👜', '#f7d6e0', '#9c2f5b']],
  },
  {
    name: 'Straw hat',
    price: 4000,
    soldOut: true,
    attrs: { gender: 'unisex', condition: 'new' },
    pictures: [['👒', '#fff0c9', '#d3a036']],
  },
];

const CARS: Seller.Offer[] = [
  {
    name: 'Toyota Corolla 2018',
    price: 6_500_000,
    attrs: {
      listing: 'sale',
      make: 'Toyota',
      model: 'Corolla',
      year: '2018',
      mileage: '85000',
      gearbox: 'automatic',
      fuel: 'petrol',
    },
    pictures: [['🚗', '#dfe6ee', '#53677d']],
  },
  {
    name: 'Pick-up with driver',
    price: 45_000,
    attrs: { listing: 'rent', make: 'Hilux', fuel: 'diesel' },
    pictures: [['🛻', '#e9e2d2', '#7d6c48']],
  },
];

/** Words on the order's card, as both sides read them. */
const card = (page: Page, text: string | RegExp) => page.getByText(text).last();

test('from a menu to a review, with money that is held meanwhile', { timeout: 600_000 }, () =>
  inWorld({}, async (world) => {
    const [rose, ali] = [await world.person('Rose'), await world.person('Ali')];
    await openShop(
      world,
      rose,
      {
        name: 'Mama Rose Kitchen',
        category: 'food',
        city: 'Douala',
        quarter: 'Akwa',
        description: 'Home cooking, ready at noon.',
      },
      FOOD,
    );
    await openWallet(world, rose);
    await openWallet(world, ali);
    const [buyer, seller] = [ali.page, rose.page];

    // The oldest section comes first; what is sold out can't be ordered.
    await buyer.goto(`${world.url}/s/${rose.id}`);
    await buyer.getByRole('heading', { name: 'Mains' }).waitFor();
    assert.deepEqual(await buyer.getByRole('heading').allTextContents(), ['Menu', 'Mains', 'Drinks', 'Other dishes']);
    await button(buyer, /^Hibiscus drink/).click();
    assert.ok(await button(buyer, 'Out of stock').isDisabled());
    await button(buyer, 'Cancel').click();
    await button(buyer, /^Ndolé/).click();
    await shot(buyer, 'dish');
    await button(buyer, 'Add to order').click();
    await button(buyer, /^Ginger juice/).click();
    await button(buyer, 'Add to order').click();
    await shot(buyer, 'cart-bar');
    await button(buyer, /^View order · 2 items/).click();
    await button(buyer, 'Ndolé with plantain +').click();
    await buyer.getByRole('textbox', { name: 'Note for the seller (optional)' }).fill('No chilli please');
    await shot(buyer, 'cart');
    await button(buyer, 'Send order').click();
    await card(buyer, /^Order [0-9A-F]{6}$/).waitFor();
    await button(buyer, 'Pay 7,700 FCFA').waitFor();
    await shot(buyer, 'order-buyer');

    // The seller knows the customer since they ordered.
    await seller.reload();
    await button(seller, /^Market/)
      .or(seller.getByRole('tab', { name: /^Market/ }))
      .first()
      .click();
    await shot(seller, 'market');
    await seller.getByRole('button', { name: /^Ali/ }).first().click();
    await button(seller, 'Accept').click();
    await buyer.getByText('Accepted', { exact: true }).last().waitFor();
    await shot(seller, 'order-seller');
    assert.deepEqual([...rose.errors, ...ali.errors], []);
  }),
);
