/*
 * Plays the life of one shop with two people at once, a seller and a buyer, each in a page of
 * their own. The steps build on each other: the name and city the seller enters are what the buyer
 * later searches for, and the saved opening hours decide whether the away message is due. The
 * seller's page is closed each time before the buyer writes, so the automatic replies have to come
 * without it. Screenshots are taken on the way and check nothing.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { Page } from 'playwright-core';
import { button, field, saveScreenshot } from './screen.ts';
import { ARRIVED, bubble, messagesIn, returnTo, send } from './steps.ts';
import { inWorld } from './world.ts';

/**
 * A string matches any part of the switch's name in any case, unlike `button`, which wants the
 * whole name.
 */
const toggle = (page: Page, name: string | RegExp) => page.getByRole('switch', { name });

/**
 * The test types these texts into the forms and later looks for the same words in the chat or the
 * message field.
 */
const GREETING = 'Welcome to Rose Couture!';
const AWAY = 'Hello! We are closed right now. We will answer as soon as we are back.';
const THANKS = 'Thank you! Your order is on its way.';

/**
 * Opens the auto-reply settings from the seller's shop. Sets a time zone where it is noon, so that opening hours are
 * predictable.
 */
async function openAutoReplies(page: Page): Promise<void> {
  // Ranges from 12 at 00:xx UTC to -11 at 23:xx UTC. The minutes stay, so the local time is
  // between 12:00 and 12:59.
  const shift = 12 - new Date().getUTCHours();
  const tools = await page.context().newCDPSession(page);
  // The signs of the Etc/GMT zones are reversed: Etc/GMT-3 is three hours ahead of UTC. At 09:20
  // UTC the shift is 3, which gives Etc/GMT-3 and 12:20 local time; at 20:20 it is -8, which gives
  // Etc/GMT+8.
  const timezoneId = `Etc/GMT${shift > 0 ? '-' : '+'}${Math.abs(shift)}`;
  await tools.send('Emulation.setTimezoneOverride', { timezoneId });
  await button(page, /^Shop settings/).click();
  await button(page, /^Auto-reply/).click();
}

/**
 * Returns only when the screen before the settings is back, so that a caller may close the page
 * afterwards.
 */
async function saveAutoReplies(page: Page): Promise<void> {
  await button(page, 'Save').click();
  await page.getByRole('heading', { name: 'Business tools' }).waitFor();
}

test('a user opens a shop, customers find it, and it answers them while the seller is away', { timeout: 300_000 }, () =>
  inWorld({}, async (world) => {
    const [rose, ali] = [await world.person('Rose'), await world.person('Ali')];
    const [seller, buyer] = [rose.page, ali.page];

    await seller.getByRole('tab', { name: 'Me' }).click();
    await button(seller, /^Business tools/).click();
    await toggle(seller, /^Business profile/).click();
    await seller.getByRole('radio', { name: 'Tailors & fabrics' }).click();
    await field(seller, 'City or town (e.g. Douala)').fill('Kribi');
    await saveScreenshot(seller, 'settings');
    await button(seller, 'Save').first().click();
    await button(seller, 'Save').first().waitFor({ state: 'detached' });
    await button(seller, 'Back').click();

    // Each item of the set-up list opens its setting, and the list disappears once all items are done.
    await button(seller, /^My shop/).click();
    await seller.getByRole('checkbox', { name: 'Add a shop name' }).waitFor();
    await saveScreenshot(seller, 'my-shop-new');
    await seller.getByRole('checkbox', { name: 'Add a shop name' }).click();
    await field(seller, 'Business name (shown in Shops)').fill('Rose Couture');
    await toggle(seller, /^Show my shop in Shops/).click();
    // Save is not pressed here: the test expects it to go away after the switch alone.
    await button(seller, 'Save').first().waitFor({ state: 'detached' });
    await button(seller, 'Back').click();
    for (const name of ['Wax print dress', 'Linen shirt', 'Straw hat']) {
      await seller.getByRole('checkbox', { name: 'Add 3 products' }).click();
      await field(seller, /name/i).first().fill(name);
      await button(seller, 'Save').click();
      await seller.getByRole('heading', { name: 'My shop', exact: true }).waitFor();
    }
    // Waits for the list to settle, because `count()` below looks once and does not retry.
    await button(seller, 'Catalogue 3 products').waitFor();
    assert.equal(await seller.getByRole('checkbox').count(), 0);
    await saveScreenshot(seller, 'my-shop');
    // The label of this picture contains the shop's address, which the buyer opens below.
    const code = await seller.getByRole('img', { name: /\/s\// }).getAttribute('aria-label');

    await buyer.getByRole('tab', { name: 'Discover' }).click();
    await button(buyer, /^Rose Couture/).waitFor();
    await saveScreenshot(buyer, 'discover');
    await buyer.getByRole('link', { name: 'See all shops' }).click();
    await button(buyer, /^Rose Couture.*Kribi/).waitFor();
    // The shop was filed under tailors, so this category has to be empty.
    await buyer.getByRole('radio', { name: 'Food & drinks' }).click();
    await buyer.getByText('No shops here yet.').waitFor();
    await buyer.getByRole('radio', { name: 'All', exact: true }).click();
    // One word comes from the city and one from the name, so the search has to look at both.
    await field(buyer, 'Search shops').fill('kribi couture');
    await button(buyer, /^Rose Couture/).waitFor();
    await saveScreenshot(buyer, 'directory');
    // Keeps only the path of the shop's address and opens it on the test's own server.
    await buyer.goto(world.url + new URL(code!).pathname);
    await button(buyer, /^Linen shirt/).waitFor();

    await openAutoReplies(seller);
    await toggle(seller, 'Greeting for new customers').click();
    await field(seller, 'Greeting for new customers').fill(GREETING);
    await toggle(seller, 'Away message').click();
    await toggle(seller, /^Send it only outside my opening hours/).click();
    await button(seller, 'Sun').click();
    // A time without its leading zero is refused with an alert, and the form stays open for the
    // correction.
    await field(seller, 'Opens at').fill('8:00');
    await button(seller, 'Save').click();
    await seller.getByRole('alert').getByRole('button', { name: 'OK' }).click();
    await field(seller, 'Opens at').fill('08:00');
    await saveScreenshot(seller, 'auto-replies');
    await saveAutoReplies(seller);
    await seller.close();

    await returnTo(buyer, `/business/profile?owner=${rose.id}`);
    await button(buyer, 'Message').click();
    await send(buyer, 'Have you got it in blue?');
    await bubble(buyer, GREETING).waitFor();
    await saveScreenshot(buyer, 'greeted');

    await rose.openApp();
    // `openApp` gives Rose a new page. `seller` still means the closed one, so `rose.page` is read
    // from here on.
    await rose.page.getByRole('tab', { name: /^Market/ }).waitFor();
    await button(rose.page, 'More').click();
    await button(rose.page, 'My shop').last().click();
    await openAutoReplies(rose.page);
    // Opening hours of 08:00 to 08:01 leave noon outside them, so the away message is due.
    await field(rose.page, 'Closes at').fill('08:01');
    await saveAutoReplies(rose.page);

    // A quick reply saved offline survives a restart and is uploaded later.
    const replies = /rest\/v1\/quick_replies/;
    // Blocks the whole browser context, not one page, so the block also holds after the restart
    // below.
    await rose.context.route(replies, (route) => route.abort());
    await button(rose.page, /^Quick replies/).click();
    await button(rose.page, 'Add quick reply').last().click();
    // Typed key by key. The capitals and the space are dropped, which leaves /onits.
    await field(rose.page, /^shortcut/).pressSequentially('/On Its');
    await field(rose.page, 'Message').fill(THANKS);
    await saveScreenshot(rose.page, 'reply-editor');
    await button(rose.page, 'Save').click();
    await button(rose.page, /^\/onits/).waitFor();
    await saveScreenshot(rose.page, 'replies');
    await rose.page.close();
    await rose.openApp();
    await rose.page.getByRole('tab', { name: /^Market/ }).click();
    await button(rose.page, /^Client/)
      .first()
      .click();
    await field(rose.page, 'Message').fill('/on');
    await saveScreenshot(rose.page, 'reply-offer');
    // Starts listening before the block is lifted, or a quick upload could be missed. Status 201
    // means that the row was created.
    const stored = rose.page.waitForResponse((answer) => replies.test(answer.url()) && answer.status() === 201);
    await rose.context.unroute(replies);
    await button(rose.page, /^\/onits/).click();
    assert.equal(await field(rose.page, 'Message').inputValue(), THANKS);
    await field(rose.page, 'Message').fill('/');
    await stored;
    await rose.page.close();
    for (const words of ['Hello?', 'Is anybody there?']) await send(buyer, words);
    await bubble(buyer, AWAY).waitFor();
    await bubble(buyer, 'Is anybody there?', ARRIVED).waitFor();
    await buyer.reload();
    await bubble(buyer, AWAY).waitFor();
    // Two questions were asked while the shop was closed, but one away message is expected, after
    // the greeting. The comparison does not retry, hence the wait after the reload.
    assert.deepEqual(
      (await messagesIn(buyer)).filter((text) => text.startsWith('Automatic reply')),
      [`Automatic reply: ${GREETING}`, `Automatic reply: ${AWAY}`],
    );
  }),
);
