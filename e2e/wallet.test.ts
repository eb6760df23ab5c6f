/*
 * Takes Awa and Bih through one shared chat in which money is sent, requested, released, refunded
 * and disputed. Each scenario opens a form with attach, passes the payment sheet with confirm, and
 * then looks for the resulting message on the phones. All the messages stay in the same chat, so
 * every step finds its own by the amount or by the words typed into the form. The PIN has to be
 * stored before the first payment, and Bih's wallet is left out at first to provoke a refusal.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { Page } from 'playwright-core';
import { button, field } from './screen.ts';
import { asker, findByNumber, openChat, send } from './steps.ts';
import { inWorld } from './world.ts';

const PIN = '246810';

const message = (page: Page, text: string | RegExp) => page.getByRole('group').filter({ hasText: text });

/** Opens a payment form from the chat's attachment menu and enters the amount. */
async function attach(page: Page, name: string, amount: string): Promise<void> {
  await button(page, 'Send a photo').click();
  await button(page, name).click();
  await field(page, 'Amount').fill(amount);
}

/** Confirms the payment sheet and enters the PIN. The recipient and amount stay visible until then. */
async function confirm(page: Page, to: string, amount: string): Promise<void> {
  const sheet = page.getByRole('dialog');
  // The double click is a test in itself: if both clicks started a payment, the count of payments
  // further down would be 2.
  await sheet.getByRole('button', { name: `Pay ${amount} FCFA`, exact: true }).dblclick();
  await sheet.getByText('Enter your Ruzuvavi PIN to confirm this payment.').waitFor();
  // The same text may be on the page more than once, and waitFor fails when a locator matches
  // several elements, hence last().
  await sheet.getByText(`To: ${to}`).last().waitFor();
  // The anchors keep the label "Pay 2,500 FCFA" from counting as the amount. One character that is
  // neither letter, digit nor underscore may stand on either side of it.
  await sheet
    .getByText(new RegExp(`^\\W?${amount} FCFA\\W?$`))
    .last()
    .waitFor();
  // The digits go to whatever has the focus, so they may only be typed once the waits above have
  // shown the PIN step.
  await page.keyboard.type(PIN);
}

test(
  'money can be sent, requested, held, refunded and disputed in a chat, and nobody can write a payment message',
  { timeout: 240_000 },
  () =>
    inWorld({}, async (world) => {
      const [awaPhone, bihPhone] = [await world.person('Awa'), await world.person('Bih')];
      const [awa, bih] = [awaPhone.page, bihPhone.page];
      const [asAwa, asBih] = [asker(awaPhone), asker(bihPhone)];
      await findByNumber(awa, bihPhone.number, 'Bih');
      await send(awa, 'Hello');
      await openChat(bih, 'Awa');
      await asAwa('rpc/set_pin', { pin: PIN });

      // A refused payment shows the reason and keeps the amount. After that a double tap pays only once.
      await attach(awa, 'Send money', '2500');
      await confirm(awa, 'Bih', '2,500');
      await awa.getByText(/hasn't added their Mobile Money number yet/).waitFor();
      // The refusal depends on Bih having no such row yet. The form on Awa's phone stays open
      // meanwhile, so the next Pay uses the amount that was entered before.
      const wallet = { user_id: bihPhone.id, momo_phone: `+237${bihPhone.number}`, momo_network: 'mtn' };
      await asBih('wallet_profiles', wallet);
      await button(awa, 'Pay 2,500 FCFA').dblclick();
      await button(awa, 'Done').click();
      await message(bih, /Sent you money.*2,500 FCFA.*Received/).waitFor();
      await message(awa, /You sent.*2,500 FCFA.*Sent/).waitFor();
      const paid: { id: string }[] = await asAwa('rpc/my_payments', {});
      // One refused attempt and one double click must leave exactly one payment. Its id is used
      // again for the forged message at the end.
      assert.equal(paid.length, 1);

      // A paid request is marked as paid for both people.
      await attach(bih, 'Request money', '4000');
      await field(bih, 'What is it for? (optional)').fill('The taxi to Douala');
      await button(bih, 'Send request').click();
      await message(awa, 'The taxi to Douala').getByRole('button', { name: 'Pay', exact: true }).click();
      await confirm(awa, 'Bih', '4,000');
      await button(awa, 'Done').click();
      for (const page of [awa, bih]) await message(page, /The taxi to Douala.*Paid · .* · RUZU-/).waitFor();

      // The amount is typed as 10000 but shown as 10,000, so both spellings are passed in. The
      // purchase has to be different each time, because decide finds the message by it.
      const protect = async (amount: string, shown: string, what: string) => {
        await attach(awa, 'Protected payment', amount);
        await field(awa, 'What are you buying?').fill(what);
        await confirm(awa, 'Bih', shown);
        await awa.getByText(/^Paid and protected/).waitFor();
        await button(awa, 'Done').click();
      };
      const decide = async (page: Page, what: string, label: string) => {
        await message(page, what).getByRole('button', { name: label }).click();
        await button(page, 'Yes').click();
      };
      await protect('10000', '10,000', 'A goat');
      await decide(awa, 'A goat', 'I received it');
      for (const page of [awa, bih]) await message(page, /A goat.*Released to the seller/).waitFor();
      await protect('20000', '20,000', 'A cow');
      await decide(bih, 'A cow', 'Refund the buyer');
      for (const page of [awa, bih]) await message(page, /A cow.*Refunded to the buyer/).waitFor();

      await protect('30000', '30,000', 'A horse');
      // Awa reports first and Bih answers, and the check after the loop expects their words in
      // this order. Its s flag lets the dot match line breaks between the two.
      for (const [page, label, words] of [
        [awa, 'Report a problem', 'It is a donkey'],
        [bih, 'Give my version', 'It was a horse when it left'],
      ] as const) {
        await message(page, 'A horse').getByRole('button', { name: label }).click();
        await field(page, 'What happened?').fill(words);
        await page.getByRole('dialog').getByRole('button', { name: 'Send', exact: true }).click();
      }
      for (const page of [awa, bih]) await message(page, /It is a donkey.*It was a horse when it left/s).waitFor();

      // The id belongs to the real payment of 2,500 FCFA, but the amount claims 900,000. The
      // conversation id is the last part of the address, so Awa's chat must still be open here.
      const forged = asAwa('messages', {
        id: crypto.randomUUID(),
        conversation_id: awa.url().split('/').pop(),
        kind: 'money',
        body: JSON.stringify({ pid: paid[0]!.id, amount: 900_000 }),
      });
      await assert.rejects(forged, /cannot send/);
      assert.deepEqual([...awaPhone.errors, ...bihPhone.errors], []);
    }),
);
