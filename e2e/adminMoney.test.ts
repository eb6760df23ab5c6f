/*
 * Follows a disputed order from payment to refund with a seller, a buyer and a team member. The
 * shop, both wallets and the dispute key are prepared in parallel, and the order has to wait for
 * all of them. The buyer then edits an encrypted message and reports a problem, which gives the
 * team member a chat to decrypt and a case to decide. The seller's answer arrives in the middle of
 * that decision, so the first refund is turned down and repeated. The last part checks that the
 * payments, a badge and the usage figures show up in the admin pages.
 */
import assert from 'node:assert/strict';
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { test } from 'node:test';
import type { Page } from 'playwright-core';
import { button, fill, saveScreenshot, waitForText } from './screen.ts';
import { openShop, openWallet } from './sellers.ts';
import { bubble, returnTo, send } from './steps.ts';
import { inWorld } from './world.ts';

/**
 * Taking the first match keeps Playwright from failing when a name or pattern fits several
 * buttons.
 */
const press = (page: Page, name: string | RegExp) => button(page, name).first().click();
const confirm = (page: Page, what: string) =>
  page.getByRole('dialog').last().getByRole('button', { name: what, exact: true }).click();

test(
  'an admin decrypts a disputed market chat, refunds the payment, gives a badge and sees the usage report',
  { timeout: 300_000 },
  () =>
    inWorld({}, async (world) => {
      const [rose, ali, { page: team, errors }] = await Promise.all([
        world.person('Rose'),
        world.person('Ali'),
        world.person('Tina'),
      ]);
      // The shop and the wallet are opened one after the other, since both steps drive Rose's
      // page.
      const openBusiness = async () => {
        await openShop(world, rose, { name: 'Mama Rose', category: 'food', city: 'Douala' }, [
          { name: 'Ndolé', price: 3500 },
        ]);
        await openWallet(world, rose);
      };
      const createKey = async () => {
        await returnTo(team, '/admin');
        await fill(team, 'Join the team', readFileSync(join(world.data, 'team-code.txt'), 'utf8').trim());
        await press(team, 'Join the team');
        // The pattern opens the entry by the start of its name. The exact name in the next line
        // presses the button that creates the key.
        await press(team, /^Create the dispute key/);
        await press(team, 'Create the dispute key');
        await waitForText(team, 'The dispute key is active on this phone.');
        await waitForText(team, /^KSK1-.{43}$/);
        await saveScreenshot(team, 'key');
      };
      // The order needs the shop and money in the buyer's wallet, and the dispute key has to be
      // active before there is a chat to dispute.
      await Promise.all([openBusiness(), openWallet(world, ali), createKey()]);

      const buyer = ali.page;
      await buyer.goto(`${world.url}/s/${rose.id}`);
      await press(buyer, /^Ndolé/);
      await press(buyer, 'Add to order');
      await press(buyer, /^View order/);
      await press(buyer, 'Send order');
      await press(buyer, 'Pay 3,500 FCFA');
      await confirm(buyer, 'Pay 3,500 FCFA');
      await confirm(buyer, 'Done');
      // The original text must have left the phone before it is edited, or there might be no
      // earlier version for the team to see. The prefix `e2e1:` marks the encrypted body, and the
      // wait starts before sending so that a fast request is not missed.
      const sent = buyer.waitForRequest((request) => /e2e1:/.test(request.postData() ?? ''));
      await send(buyer, 'It is cold');
      await sent;
      await bubble(buyer, 'It is cold').getByText('It is cold').first().click({ button: 'right' });
      await buyer.getByRole('menuitem', { name: 'Edit', exact: true }).click();
      await button(buyer, 'Save').waitFor();
      await fill(buyer, 'Message', 'It is spoilt');
      await press(buyer, 'Save');
      await bubble(buyer, 'It is spoilt').waitFor();
      await press(buyer, 'Report a problem');
      await fill(buyer, 'What happened?', 'Nobody can eat this');
      await confirm(buyer, 'Send');
      await waitForText(buyer, '“Nobody can eat this”');

      await press(team, 'Back');
      await press(team, 'Open disputes: 1');
      await waitForText(team, "The other side hasn't answered yet.");
      await saveScreenshot(team, 'disputes');
      await press(team, 'Chat');
      await fill(team, /^Why do you need to read/, 'Dispute about food');
      await press(team, 'Open the chat');
      await waitForText(team, 'It is spoilt');
      // The earlier wording stays readable for the team, so an edit can't hide what was said
      // first.
      await waitForText(team, 'Before the edit: It is cold');
      await waitForText(team, /^Order #\w+ paid$/);
      // The dot before FCFA accepts whichever space the number format puts there, such as a
      // no-break space.
      await waitForText(team, /^🛍️ Order · 3,500.FCFA$/);
      await saveScreenshot(team, 'chat');
      await press(team, 'Back');
      // The seller answers while the team member decides.
      await press(team, 'Refund buyer');
      await rose.page.getByRole('tab', { name: /^Market/ }).click();
      await press(rose.page, /^Client/);
      await press(rose.page, 'Give my version');
      await fill(rose.page, 'What happened?', 'It was fresh');
      await confirm(rose.page, 'Send');
      await waitForText(rose.page, /“It was fresh”/);
      // The refund must be refused here, because the dispute changed after the dialog was opened.
      // The page then shows the answer, and the decision is made a second time with it in view.
      await confirm(team, 'Yes');
      await waitForText(team, /changed in the meantime/);
      await press(team, 'OK');
      await waitForText(team, /“It was fresh”/);
      await press(team, 'Refund buyer');
      await confirm(team, 'Yes');
      // The second refund closes the dispute, which leaves the list empty.
      await waitForText(team, 'No problems to settle. 🎉');

      await press(team, 'Back');
      await press(team, /^Payments today/);
      await team.getByRole('radio', { name: 'All', exact: true }).click();
      await waitForText(team, 'order · 1 × Ndolé');
      await saveScreenshot(team, 'payments');

      await press(team, 'Back');
      await press(team, /^Badges/);
      // The phone number finds Rose without doubt, while a name could fit several people.
      await fill(team, /^Find someone/, rose.number);
      await press(team, 'Give badge');
      await waitForText(team, 'Badge given.');
      await press(team, 'OK');
      await button(team, /^Rose Verified business/).waitFor();
      await saveScreenshot(team, 'badges');

      await press(team, 'Back');
      await press(team, /^Usage/);
      // The count must be at least 1: "Today: 12." fits the pattern, "Today: 0." does not. The
      // exact number is left open.
      await team.getByRole('img', { name: /^Messages sent\. Today: [1-9]\d*\./ }).waitFor();
      await saveScreenshot(team, 'usage');
      assert.deepEqual(errors, []);
    }),
);
