/*
 * Walks two phones through the payment messages of a chat and takes a picture of each state worth
 * looking at. The variable LOOK names the folder for the pictures and picks the window: "small" is
 * 360 by 640 and dark, any other value 1440 by 900 and light. Wallets, the PIN and one message are
 * written straight to the backend by asker, which borrows the headers of requests the page has
 * made itself. The sections share one chat and run in order, so each has to leave the screen ready
 * for the next.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { Page } from 'playwright-core';
import { findByNumber, openChat, send, signUp } from './steps.ts';
import { inWorld, type Phone } from './world.ts';

/**
 * With a string, the whole name must match: "Pay" finds the button on a request but not "Pay 4,000
 * FCFA". With a regular expression, exact has no effect.
 */
const button = (page: Page, name: string | RegExp) => page.getByRole('button', { name, exact: true });
const field = (page: Page, name: string) => page.getByRole('textbox', { name, exact: true });
const message = (page: Page, text: string | RegExp) => page.getByRole('group').filter({ hasText: text });
/**
 * With LOOK set to small, the name "refused" ends up in /tmp/wal/small/refused.png. A second
 * picture of the same name replaces the first, as happens to protect-form and protect-done in the
 * loop below.
 */
const shot = (page: Page, name: string) => page.screenshot({ path: `/tmp/wal/${process.env.LOOK}/${name}.png` });

/** Picks something to do with money from the menu behind the plus. */
async function attach(page: Page, name: string): Promise<void> {
  await button(page, 'Send a photo').click();
  await button(page, name).click();
}

/** Asks the backend in the name of the person who holds this phone. */
function asker({ page }: Phone) {
  // Holds the latest RPC request of the page, so the borrowed token is as fresh as the page's own.
  // It is undefined until the first such request, and calling the returned function before that
  // throws.
  let from: { url: string; headers: Record<string, string> };
  page.on('request', (request) => {
    if (request.url().includes('/rest/v1/rpc/')) from = { url: request.url(), headers: request.headers() };
  });
  return async (path: string, body: object) => {
    const { apikey = '', authorization = '' } = from.headers;
    // Everything before "rpc/" is kept, so an address ending in /rest/v1/rpc/something becomes
    // /rest/v1/ plus the path. That way the path can name a table, such as wallet_profiles, or a
    // function, such as rpc/set_pin.
    const answer = await fetch(`${from.url.split('rpc/')[0]}${path}`, {
      method: 'POST',
      headers: { apikey, authorization, 'content-type': 'application/json' },
      body: JSON.stringify(body),
    });
    // The answer is read even on success, because arguments are evaluated before the call. Callers
    // get nothing back; a refusal fails the test with the backend's own words.
    assert.ok(answer.ok, await answer.text());
  };
}

test('money', { timeout: 400_000 }, () =>
  inWorld({}, async (world) => {
    const [awaPhone, bihPhone] = await Promise.all([world.phone(), world.phone()]);
    const [awa, bih] = [awaPhone.page, bihPhone.page];
    // The listeners must be in place before signing up, so that they catch the requests the app
    // makes from then on.
    const [asAwa, asBih] = [asker(awaPhone), asker(bihPhone)];
    const [awaNumber, number] = await Promise.all([signUp(awa, 'Awa'), signUp(bih, 'Bih')]);
    await findByNumber(awa, number, 'Bih');
    await send(awa, 'Hello');
    const [w, h] = process.env.LOOK === 'small' ? [360, 640] : [1440, 900];
    for (const page of [awa, bih]) {
      await page.emulateMedia({ colorScheme: process.env.LOOK === 'small' ? 'dark' : 'light' });
      await page.setViewportSize({ width: w!, height: h! });
      // Loads the app anew so that it starts with the new size and colours instead of adapting to
      // them.
      await page.reload();
    }
    if (process.env.LOOK === 'wide') await openChat(awa, 'Bih');
    await openChat(bih, 'Awa');

    // Without a wallet
    await attach(awa, 'Send money');
    await field(awa, 'Amount').fill('2500');
    await button(awa, 'Pay 2,500 FCFA').click();
    await awa.getByText(/hasn't added their Mobile Money/).waitFor();
    await shot(awa, 'refused');
    // The id is awaited while the body is being built, so the row is sent only after Bih's page
    // has made another RPC request.
    await asBih('wallet_profiles', { momo_phone: `+237${number}`, momo_network: 'mtn', user_id: await idOf(bihPhone) });
    await asAwa('wallet_profiles', {
      momo_phone: `+237${awaNumber}`,
      momo_network: 'mtn',
      user_id: await idOf(awaPhone),
    });
    await asAwa('rpc/set_pin', { pin: '246810' });
    await button(awa, 'Pay 2,500 FCFA').dblclick();
    await awa.getByText('Enter your Ruzuvavi PIN').waitFor();
    await awa.waitForTimeout(400);
    await shot(awa, 'pin');
    // Nothing is pressed after the sixth digit, so the sheet has to submit by itself. After a
    // wrong PIN the next one is typed without clearing anything, so the entry must start empty
    // again.
    await awa.keyboard.type('111111');
    await awa.getByText('Wrong PIN').waitFor();
    await shot(awa, 'pin-wrong');
    await awa.keyboard.type('246810');
    await awa.getByText('pretending').waitFor();
    await shot(awa, 'busy');
    await button(awa, 'Done').click();
    await message(bih, 'Received').waitFor();
    // count() doesn't wait but takes what is there now. Had the double click paid twice, there
    // would be 2 messages.
    assert.equal(await message(awa, '2,500 FCFA').count(), 1);

    // Request
    await attach(bih, 'Request money');
    await field(bih, 'Amount').fill('4000');
    await field(bih, 'What is it for? (optional)').fill('The taxi to Douala');
    await bih.waitForTimeout(400);
    await shot(bih, 'request-form');
    await button(bih, 'Send request').click();
    await button(awa, 'Pay').waitFor();
    await shot(awa, 'request-awa');
    await shot(bih, 'request-bih');
    await button(awa, 'Pay').click();
    await button(awa, 'Pay 4,000 FCFA').click();
    await awa.getByText('Enter your Ruzuvavi PIN').waitFor();
    await awa.keyboard.type('246810');
    await button(awa, 'Done').click();
    await message(bih, /Paid · .* · RUZU-/).waitFor();
    await message(awa, /Paid · .* · RUZU-/).waitFor();
    await shot(awa, 'paid-awa');
    await shot(bih, 'paid-bih');

    // Protected
    for (const [end, amount] of [
      ['release', '10000'],
      ['refund', '20000'],
      ['dispute', '30000'],
    ] as const) {
      await attach(awa, 'Protected payment');
      await field(awa, 'Amount').fill(amount);
      await field(awa, 'What are you buying?').fill('A goat');
      await shot(awa, 'protect-form');
      // The pattern fits the amount of each round, for example "Pay 10,000 FCFA" after 10000 was
      // typed.
      await button(awa, /^Pay [\d,]+ FCFA$/).click();
      await awa.getByText('Enter your Ruzuvavi PIN').waitFor();
      await awa.keyboard.type('246810');
      await awa.getByText('Paid and protected').waitFor();
      await shot(awa, 'protect-done');
      await button(awa, 'Done').click();
      // These buttons are found by name alone, and a locator that matches two elements fails. The
      // release and refund rounds therefore have to be settled before the next one begins.
      await button(awa, 'I received it').waitFor();
      await button(bih, 'Refund the buyer').waitFor();
      await shot(awa, `${end}-awa`);
      await shot(bih, `${end}-bih`);
      // The buyer releases the money and the seller gives it back, so each ending is pressed on a
      // different phone. A dispute needs words from both.
      if (end === 'release') {
        await button(awa, 'I received it').click();
        await button(awa, 'Yes').click();
        await message(awa, 'Released to the seller').waitFor();
        await message(bih, 'Released to the seller').waitFor();
      } else if (end === 'refund') {
        await button(bih, 'Refund the buyer').click();
        await button(bih, 'Yes').click();
        await message(awa, 'Refunded to the buyer').waitFor();
        await message(bih, 'Refunded to the buyer').waitFor();
      } else {
        await button(awa, 'Report a problem').click();
        await field(awa, 'What happened?').fill('It was a sheep');
        await awa.waitForTimeout(400);
        await shot(awa, 'reason');
        await button(awa, 'Send').click();
        await button(bih, 'Give my version').click();
        await field(bih, 'What happened?').fill('It was a goat when I sold it');
        await bih.getByRole('dialog').getByRole('button', { name: 'Send', exact: true }).click();
        await message(awa, 'It was a goat').waitFor();
      }
      await awa.waitForTimeout(500);
      await shot(awa, `${end}-awa-after`);
      await shot(bih, `${end}-bih-after`);
    }

    // Forged: the same payment told once more.
    await asAwa('messages', {
      id: crypto.randomUUID(),
      conversation_id: awa.url().split('/').pop(),
      kind: 'money',
      body: JSON.stringify({ pid: crypto.randomUUID(), amount: 900000 }),
    });
    await message(bih, 'Payment not verified').waitFor();
    await shot(bih, 'forged');
    assert.deepEqual(awaPhone.errors, []);
    assert.deepEqual(bihPhone.errors, []);
  }),
);

/**
 * Reads the user id from the access token, since the screens used here don't show it. It waits for
 * a request made after the call, for up to 60 seconds, so the page must still be talking to the
 * backend.
 */
async function idOf({ page }: Phone): Promise<string> {
  const request = page.waitForRequest((asked) => asked.url().includes('/rest/v1/rpc/'), { timeout: 60_000 });
  // The header looks like "Bearer a.b.c". Splitting at the dots gives "Bearer a", "b" and "c", and
  // the part at index 1 is the payload that holds sub.
  const token = (await request).headers().authorization!.split('.')[1]!;
  return JSON.parse(atob(token)).sub;
}
