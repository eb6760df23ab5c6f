/*
 * Plays sellers and buyers in separate browser pages and follows products and orders through the
 * whole shop. The offers at the top go to `openShop`, which fills a shop before the buyer visits
 * it, while the last test starts with an empty shop and uses the editor. An action on one page is
 * usually checked on the other, so many waits also prove that the change has travelled between the
 * two. The steps of a test build on each other: an order must be accepted, paid and delivered in
 * turn, and moving a step changes which buttons exist.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { Page } from 'playwright-core';
import { button, field, saveScreenshot } from './screen.ts';
import type * as Seller from './seller.page.ts';
import { openShop, openWallet } from './sellers.ts';
import { returnTo } from './steps.ts';
import { inWorld } from './world.ts';

/**
 * The first test keeps this width but raises the height to 1500 for the whole menu, then returns
 * to the normal size.
 */
const PHONE = { width: 390, height: 844 };

/**
 * The order of the entries matters, because the test expects the sections as they first occur
 * here: Mains, Drinks, Sides. The mango has no section and must end up under "Other dishes". The
 * prices of the first dish and the juice make up the total that is paid later.
 */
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
  // More than the first batch of rows, but too few to scroll in a tall window.
  ...['Plantain', 'Yam', 'Rice', 'Miondo', 'Chips', 'Salad', 'Beans'].map((name) => ({
    name,
    price: 300,
    section: 'Sides',
  })),
  { name: 'Mango, cut', price: 500, pictures: [['🥭', '#ffe9a8', '#e88a1a']] },
];

/**
 * The dress must stay first, since the test takes the first result of `openShop` as its product
 * for links. Its two options force the buyer to choose, and its gender lets the "Men" filter hide
 * it.
 */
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

/**
 * One car is for sale and one for rent. The test opens the first, where the buyer asks for a test
 * drive instead of filling a cart.
 */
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

/** Status in the header of an order's card, the same for buyer and seller. */
const onCard = (page: Page, status: string | RegExp) =>
  page
    .getByText(/^Order [0-9A-F]{6}$/)
    .last()
    .locator('..')
    .getByText(status, { exact: true });

/**
 * Answers the alert that contains the question and waits until it has left the page. Without that
 * wait, the next step could still meet the old alert, for example when two follow each other.
 */
async function answer(page: Page, question: string | RegExp, choice: string): Promise<void> {
  const dialog = page.getByRole('alert').filter({ hasText: question });
  await dialog.getByRole('button', { name: choice, exact: true }).click();
  await dialog.waitFor({ state: 'detached' });
}

test('an order goes from the menu to a review, and the money is held until delivery', { timeout: 600_000 }, () =>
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
    // Both sides need a wallet before the payment: the buyer to pay from, the seller to receive
    // the money.
    await openWallet(world, rose);
    await openWallet(world, ali);
    const [buyer, seller] = [ali.page, rose.page];

    // Sections are sorted by age, and sold-out items can't be ordered.
    await buyer.setViewportSize({ ...PHONE, height: 1500 });
    await buyer.goto(`${world.url}/s/${rose.id}`);
    await buyer.getByRole('heading', { name: 'Other dishes' }).waitFor();
    await saveScreenshot(buyer, 'menu-high');
    const headings = ['Menu', 'Mains', 'Drinks', 'Sides', 'Other dishes'];
    // Compares all headings in their order, so an extra, missing or misplaced section fails.
    assert.deepEqual(await buyer.getByRole('heading').allTextContents(), headings);
    await buyer.setViewportSize(PHONE);
    // A sold-out item can still be opened, but its button is disabled and names the reason.
    await button(buyer, /^Hibiscus drink/).click();
    assert.ok(await button(buyer, 'Out of stock').isDisabled());
    await button(buyer, 'Cancel').click();
    await button(buyer, /^Ndolé/).click();
    await saveScreenshot(buyer, 'dish');
    await button(buyer, 'Add to order').click();
    await button(buyer, /^Ginger juice/).click();
    await button(buyer, 'Add to order').click();
    await saveScreenshot(buyer, 'cart-bar');
    // One dish and one juice make two items.
    await button(buyer, /^View order · 2 items/).click();
    // Raises the dish to two portions: 2 × 3,500 + 700 = 7,700, the amount on the Pay button
    // below.
    await button(buyer, 'Ndolé with plantain +').click();
    await buyer.getByRole('textbox', { name: 'Note for the seller (optional)' }).fill('No chilli please');
    await saveScreenshot(buyer, 'cart');
    await button(buyer, 'Send order').click();
    // The card appears in the buyer's own chat with the shop, where the rest of the order takes
    // place.
    await onCard(buyer, 'New order').waitFor();
    await button(buyer, 'Pay 7,700 FCFA').waitFor();
    await saveScreenshot(buyer, 'order-buyer');

    // The seller's chats with customers are on the Market tab.
    await seller.reload();
    await seller.getByRole('tab', { name: /^Market/ }).click();
    await button(seller, /^Client/)
      .first()
      .click();
    await button(seller, 'Accept').click();
    // The buyer's page isn't reloaded, so the new status must reach it by itself. The same holds
    // for the later steps on both pages.
    await onCard(buyer, 'Accepted').waitFor();
    await saveScreenshot(seller, 'order-seller');

    await button(buyer, 'Pay 7,700 FCFA').click();
    // The button on the card only opens the payment. The one with the same name inside the dialog
    // confirms it, so the search is limited to the dialog.
    await buyer.getByRole('dialog').getByRole('button', { name: 'Pay 7,700 FCFA' }).click();
    await saveScreenshot(buyer, 'paid-sheet');
    await buyer.getByRole('dialog').getByRole('button', { name: 'Done', exact: true }).click();
    await onCard(seller, 'Paid · TEST').waitFor();
    await button(seller, 'Packed').click();
    await buyer.getByText('📦 Packed, ready to go').waitFor();
    await button(seller, 'On its way').click();
    await seller.getByRole('radio', { name: 'A courier delivers it' }).click();
    await saveScreenshot(seller, 'ship');
    // The first attempt leaves the courier's fields empty and must be refused. The dialog stays
    // open behind the alert, so the fields can be filled in and sent again.
    await seller.getByRole('dialog').getByRole('button', { name: 'On its way' }).click();
    await answer(seller, "Enter the courier's name and phone number.", 'OK');
    await field(seller, "Courier's name").fill('Serge');
    // The number is typed with spaces and a hyphen in odd places, and the form must accept it like
    // that.
    await field(seller, "Courier's phone number").fill('6 99 11-22 33');
    await seller.getByRole('dialog').getByRole('button', { name: 'On its way' }).click();
    await buyer.getByText('🚚 Courier: Serge').waitFor();
    await saveScreenshot(buyer, 'shipped');
    // A reported problem keeps the money on hold until both sides have commented or the buyer confirms delivery.
    await button(buyer, 'Report a problem').click();
    await field(buyer, 'What happened?').fill('The juice is missing');
    await buyer.getByRole('dialog').getByRole('button', { name: 'Send', exact: true }).click();
    await seller.getByText('“The juice is missing”').waitFor();
    // The seller's answer completes the two comments, but the test then ends the hold by the other
    // way, the buyer's confirmation.
    await button(seller, 'Give my version').click();
    await field(seller, 'What happened?').fill('It comes in a minute');
    await seller.getByRole('dialog').getByRole('button', { name: 'Send', exact: true }).click();
    await buyer.getByText(/It comes in a minute/).waitFor();
    await saveScreenshot(buyer, 'dispute');
    // This button belongs to the held payment. The order has no other way to confirm delivery.
    await button(buyer, 'I received it').click();
    // The pattern matches an alert with any text, because only the choice matters here.
    await answer(buyer, /./, 'Yes');
    // A pattern is used because more text follows the word on the card, which an exact string
    // would not match.
    await onCard(seller, /^Delivered/).waitFor();
    await saveScreenshot(buyer, 'delivered');

    // Only after delivery can the buyer write a review.
    await button(buyer, /^Mama Rose Kitchen/).click();
    await saveScreenshot(buyer, 'profile');
    // This is the only review of the shop, so the average shown further down must be exactly 4.
    await buyer.getByRole('radio', { name: '4/5' }).click();
    await field(buyer, 'Tell others how it went (optional)').fill('Still hot when it came.');
    await button(buyer, 'Send review').click();
    await answer(buyer, 'Thank you for your review.', 'OK');
    await buyer.getByText('Still hot when it came.').waitFor();
    await buyer.getByText('★ 4').waitFor();
    // After the review the button is gone, so the same buyer can't send a second one here.
    assert.equal(await button(buyer, 'Send review').count(), 0);
    await saveScreenshot(buyer, 'reviewed');
    assert.deepEqual([...rose.errors, ...ali.errors], []);
  }),
);

test('products can have options or no price, and orders can be cancelled', { timeout: 600_000 }, () =>
  inWorld({}, async (world) => {
    const [odile, paul, ali] = [await world.person('Odile'), await world.person('Paul'), await world.person('Ali')];
    // The opening hours cover all seven days from 00:00 to 23:59. The shop therefore counts as
    // open at practically any time the test runs, and the contact page can be checked for "until
    // 23:59".
    const [dress] = await openShop(
      world,
      odile,
      {
        name: 'Odile Couture',
        category: 'fashion',
        city: 'Douala',
        auto: { days: [0, 1, 2, 3, 4, 5, 6], open: '00:00', close: '23:59' },
      },
      CLOTHES,
    );
    await openShop(world, paul, { name: 'Bonanjo Motors', category: 'cars', city: 'Douala' }, CARS);
    const [buyer, seller] = [ali.page, odile.page];

    // A product link opens the product.
    await buyer.goto(`${world.url}/p/${odile.id}/${dress}`);
    await buyer.getByRole('heading', { name: 'Wax print dress' }).waitFor();
    // Nothing has been chosen yet, so the product must not reach the cart. The alert asks for an
    // option instead.
    await button(buyer, 'Add to order').click();
    await answer(buyer, 'Please choose an option first', 'OK');
    await button(buyer, 'M').click();
    await button(buyer, 'Red').click();
    await saveScreenshot(buyer, 'choices');
    await button(buyer, 'Add to order').click();
    // The filter hides the dress, which is for women. The second click on the same button switches
    // it off again, and the dress can be opened for another choice.
    await button(buyer, 'Men').click();
    assert.equal(await button(buyer, /^Wax print dress/).count(), 0);
    await saveScreenshot(buyer, 'filtered');
    await button(buyer, 'Men').click();
    await button(buyer, /^Wax print dress/).click();
    await button(buyer, 'L').click();
    await button(buyer, 'Blue').click();
    await button(buyer, 'Add to order').click();
    // The same dress in M, Red and in L, Blue counts as two items, because each choice has its own
    // line in the cart.
    await button(buyer, /^View order · 2 items/).click();
    await buyer.getByText('L, Blue').waitFor();
    await button(buyer, 'Send order').click();
    await button(buyer, 'Cancel order').waitFor();
    // The order's own screen shows all details.
    await buyer.getByRole('link', { name: /^Order/ }).click();
    // Both choices appear with ×1 each. If the cart had merged them by product, there would be one
    // line with ×2.
    await buyer.getByText('📝 Wax print dress (M, Red) ×1; Wax print dress (L, Blue) ×1').waitFor();
    await saveScreenshot(buyer, 'order-screen');
    // Leads from the order's screen back to the chat, where the card is checked after the seller
    // has declined.
    await button(buyer, 'Message').click();

    await seller.reload();
    await seller.getByRole('tab', { name: /^Market/ }).click();
    await button(seller, /^Client/)
      .first()
      .click();
    await seller.getByText('M, Red', { exact: true }).waitFor();
    await button(seller, 'Decline').click();
    await answer(seller, 'Decline this order?', 'Yes');
    await onCard(buyer, 'Declined').waitFor();
    // A declined order is finished, so the buyer must no longer be offered to cancel it.
    assert.equal(await button(buyer, 'Cancel order').count(), 0);
    await saveScreenshot(buyer, 'declined');

    await buyer.goto(`${world.url}/s/${odile.id}`);
    await button(buyer, /^Leather sandals/).click();
    await button(buyer, 'Add to order').click();
    // Leaves the catalogue for the profile and comes back. The cart must survive this and still
    // show its one item.
    await buyer.getByRole('link', { name: 'View shop profile' }).click();
    await button(buyer, 'Catalogue').click();
    await button(buyer, /^View order · 1 item/)
      .last()
      .click();
    // The order arrives, but its answer is lost. The buyer tries again with another cart after a reload.
    const [place, orders] = ['**/rpc/order_place', '**/rest/v1/orders?*'];
    // `fetch` passes the request on to the server, so the order is really placed. `abort` then
    // drops the answer, and the page sees only a network error.
    await buyer.route(place, async (route) => {
      await route.fetch();
      await route.abort();
    });
    // Reading the orders fails as well, so the page can't find out in this way that the order has
    // arrived.
    await buyer.route(orders, (route) => route.abort());
    await button(buyer, 'Send order').click();
    await answer(buyer, 'No internet connection. Check it and try again.', 'OK');
    // Both routes are removed before the reload, otherwise the second attempt would fail in the
    // same way.
    await buyer.unroute(place);
    await buyer.unroute(orders);
    await buyer.reload();
    // The cart is still there after the reload, because the page never learned that the order was
    // placed.
    await button(buyer, /^View order · 1 item/).click();
    // With two pairs, the cart now differs from the order that the shop already has. The next
    // attempt must point to the earlier order and not quietly pass for the new cart.
    await button(buyer, 'Leather sandals +').click();
    await button(buyer, 'Send order').click();
    await answer(buyer, /^The shop already has your earlier order/, 'OK');
    // This only opens the question on the seller's page. It stays unanswered while the buyer
    // cancels, so both act on the same order.
    await button(seller, 'Decline').click();
    await button(buyer, 'Cancel order').last().click();
    await answer(buyer, 'Cancel this order?', 'Yes');
    await onCard(seller, 'Cancelled').waitFor();
    // The seller was about to decline it.
    await answer(seller, 'Decline this order?', 'Yes');
    // The seller's "Yes" comes too late. The order must stay cancelled, and the alert names the
    // status it has now.
    await answer(seller, 'This order has changed in the meantime: Cancelled', 'OK');
    assert.equal(await button(seller, 'Accept').count(), 0);

    // The seller's contact page shows the shop.
    await returnTo(buyer, `${world.url}/contact/${odile.id}`);
    await buyer.getByText('Business · Fashion & tailoring').waitFor();
    await buyer.getByText('● Open now · until 23:59').waitFor();
    await saveScreenshot(buyer, 'contact');
    await button(buyer, /^Catalogue/).click();
    await button(buyer, /^Wax print dress/).waitFor();

    await buyer.goto(`${world.url}/s/${paul.id}`);
    await button(buyer, /^Toyota Corolla/).click();
    await saveScreenshot(buyer, 'car');
    await button(buyer, 'Request a test drive').click();
    // The card has a line break between the name and the request. The `s` flag lets the dot match
    // it.
    await buyer.getByRole('group', { name: /Toyota Corolla 2018.*take a test drive/s }).waitFor();
    await saveScreenshot(buyer, 'enquiry');

    // Sellers can share their own products, but not order them.
    await seller.goto(`${world.url}/p/${odile.id}/${dress}`);
    await button(seller, 'Share this product').waitFor();
    assert.equal(await button(seller, 'Add to order').count(), 0);
    assert.deepEqual([...odile.errors, ...ali.errors], []);
  }),
);

test('a seller adds, edits and removes products', { timeout: 600_000 }, () =>
  inWorld({}, async (world) => {
    const odile = await world.person('Odile');
    // The shop is opened without offers, so the test starts from the empty catalogue.
    await openShop(world, odile, { name: 'Odile Couture', category: 'fashion' }, []);
    const seller = odile.page;
    await seller.goto(`${world.url}/s/${odile.id}`);
    await saveScreenshot(seller, 'empty');
    await button(seller, 'Add product').last().click();
    await field(seller, 'Product name').fill('Wax print dress');
    await saveScreenshot(seller, 'editor');
    // The wait starts before the click and isn't awaited yet. The event fires during the click, so
    // a later listener could miss it, and awaiting it here would block the click forever.
    const choosing = seller.waitForEvent('filechooser');
    await button(seller, 'Add photos').click();
    // A screenshot serves as a real JPEG, so the editor gets an image it can decode.
    const picture = await seller.screenshot({ type: 'jpeg' });
    // Nine files, a.jpg to i.jpg, are one more than allowed. The editor must say so and keep
    // eight, which the counter "8/8" confirms.
    await (await choosing).setFiles(
      [...'abcdefghi'].map((name) => ({ name: `${name}.jpg`, mimeType: 'image/jpeg', buffer: picture })),
    );
    await answer(seller, /up to 8 photos/, 'OK');
    await seller.getByText('Photos (8/8)').waitFor();
    // The button is absent from the current cover, so the first one belongs to another photo.
    await button(seller, 'Make cover').first().click();
    // The price is typed with a space between the thousands. Once it is filled in, the choice of a
    // period such as "month" must be there.
    await field(seller, 'Price (optional)').fill('18 000');
    await seller.getByRole('radio', { name: 'month', exact: true }).waitFor();
    await button(seller, 'Women').click();
    await button(seller, '+ Size').click();
    // Mixes a comma and a semicolon on purpose. After saving, the reopened editor must show "S, M,
    // L", so both separate choices and the spaces don't count.
    await field(seller, 'Choices, separated by commas').fill('S, M; L');
    await saveScreenshot(seller, 'editor-filled');
    await button(seller, 'Save').click();
    await button(seller, /^Wax print dress/).click();
    assert.equal(await field(seller, 'Choices, separated by commas').inputValue(), 'S, M, L');
    // A hidden product stays in the seller's own list with the word "Hidden", so it can still be
    // opened and deleted.
    await seller.getByRole('switch', { name: /^Hide this product/ }).click();
    await button(seller, 'Save').click();
    await button(seller, /^Wax print dress.*Hidden/).click();
    await button(seller, 'Delete this product?').click();
    // The button in the editor has the same text as the question it opens. Only the answer
    // "Delete" in the alert removes the product.
    await answer(seller, 'Delete this product?', 'Delete');
    // With its only product gone, the catalogue shows the hint for an empty shop again.
    await seller.getByText(/^Add your products/).waitFor();
    assert.deepEqual(odile.errors, []);
  }),
);
