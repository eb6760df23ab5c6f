/*
 * Plays money requests between two phones, Awa who pays and Bih who asks, against a simulated
 * payment company whose deposits and pay-outs end when the test says so. One story runs three
 * times with different ends: a payment finished while the payer is offline, a payment smaller than
 * the request, and a pay-out that fails and is refunded. After each step the test reads the
 * request's message, whose text and Pay button must match where the money is. The steps share one
 * chat, so their order matters.
 */
import assert from 'node:assert/strict';
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { test } from 'node:test';
import type { Page } from 'playwright-core';
import { company, end, movePayments } from './company.ts';
import { answer, button, press, saveScreenshot, untilCached } from './screen.ts';
import { openWallet } from './sellers.ts';
import { asker, findByNumber, openChat, send } from './steps.ts';
import { inWorld, type Person } from './world.ts';

/**
 * A string matches as a substring, and waiting fails when several messages match. So the amounts
 * in this test must not contain each other, as 4,000, 50,000 and 3,000 don't.
 */
const message = (page: Page, text: string | RegExp) => page.getByRole('group').filter({ hasText: text });
const payButton = (page: Page, amount: string) =>
  message(page, `${amount} FCFA`).getByRole('button', { name: 'Pay', exact: true });

async function request(page: Page, amount: string): Promise<void> {
  await press(page, 'Send a photo');
  await press(page, 'Request money');
  // "4,000" is typed as 4000, while the message shows it with the comma.
  await page.getByRole('textbox', { name: 'Amount', exact: true }).fill(amount.replace(',', ''));
  await press(page, 'Send request');
  await message(page, new RegExp(`${amount} FCFA.*Waiting for payment`)).waitFor();
}

/** Pays a request up to the moment in which the payer's phone asks for the approval. */
async function pay(page: Page, amount: string): Promise<void> {
  await payButton(page, amount).click();
  const sheet = page.getByRole('dialog');
  await sheet.getByRole('button', { name: `Pay ${amount} FCFA`, exact: true }).click();
  await sheet
    .getByText(/Check your phone: approve the payment/)
    .last()
    .waitFor();
}

test(
  'a request never asks for money that was paid, and no debt counts as paid that was not',
  { timeout: 300_000 },
  () =>
    inWorld({ isLive: true }, async (world) => {
      const people = await Promise.all(['Awa', 'Bih', 'Tina'].map((name) => world.person(name)));
      const [awaPhone, bihPhone, team] = people as [Person, Person, Person];
      const [awa, bih] = [awaPhone.page, bihPhone.page];
      const [asAwa, asTeam] = [asker(awaPhone), asker(team)];
      await Promise.all([openWallet(world, awaPhone), openWallet(world, bihPhone)]);
      await findByNumber(awa, bihPhone.number, 'Bih');
      await send(awa, 'Hello');
      await openChat(bih, 'Awa');
      const bothSee = async (text: RegExp) => {
        for (const page of [awa, bih]) await message(page, text).waitFor();
      };
      // Loads the app anew, so what the chat shows afterwards can't come from the memory of the
      // old page.
      const restart = async () => {
        await awa.goto(`${world.url}/chats`);
        await openChat(awa, 'Bih');
      };

      // Leaves the dialog open, so that the caller can check or choose an answer.
      const openDeletion = async (amount: string) => {
        await message(bih, `${amount} FCFA`).getByText(`${amount} FCFA`).first().click({ button: 'right' });
        await bih.getByRole('menuitem', { name: 'Delete', exact: true }).click();
        await button(bih.getByRole('alert'), 'Delete for me').waitFor();
      };

      // Approved on the phone while the app is offline, and then closed.
      await request(bih, '4,000');
      await pay(awa, '4,000');
      // Bih tries to withdraw the request while Awa's payment waits for approval. The app must
      // refuse, or Awa would pay for a request that is gone.
      await openDeletion('4,000');
      await answer(bih, 'Delete for everyone');
      await bih.getByText(/^This request was paid or is being paid/).waitFor();
      await answer(bih, 'OK');
      // Must come before going offline, because `restart` then loads the page without a network.
      await untilCached(awa);
      await awaPhone.context.setOffline(true);
      await end('deposits');
      await restart();
      await message(awa, /4,000 FCFA.*In progress/).waitFor();
      // `count()` doesn't wait, so this check needs the wait for "In progress" before it.
      assert.equal(await payButton(awa, '4,000').count(), 0);
      await saveScreenshot(awa, 'requestOffline');
      await awaPhone.context.setOffline(false);
      // The deposit has ended but the pay-out hasn't, so neither side may take the request as paid
      // yet.
      await bothSee(/4,000 FCFA.*In progress/);
      await end('payouts');
      // The app is closed as soon as it says so.
      const paid = /4,000 FCFA.*Paid · .* · RUZU-/;
      await bothSee(paid);
      await awaPhone.context.setOffline(true);
      await restart();
      await message(awa, paid).waitFor();
      await awaPhone.context.setOffline(false);

      // An altered app pays less than was requested.
      await request(bih, '50,000');
      await payButton(awa, '50,000').waitFor();
      const conv = new URL(awa.url()).pathname.split('/').at(-1);
      // The chat also contains the paid request for 4,000. Sorting by time, newest first, picks
      // the one for 50,000.
      const [wish] = (await asAwa('rpc/messages', { conv }))
        .filter(({ kind }: { kind: string }) => kind === 'pay')
        .sort((a: { created_at: string }, b: { created_at: string }) => b.created_at.localeCompare(a.created_at));
      // `mid` ties the payment to the request for 50,000, but the amount is 50.
      const pid = await asAwa('rpc/pay_create', {
        pay_kind: 'request',
        amount: 50,
        payee: bihPhone.id,
        conv,
        mid: wish.id,
        details: { phone: `+237${bihPhone.number}` },
      });
      await asAwa('rpc/pay_act', { action: 'start', pid });
      // `\D` demands a character before 50 that is no digit, so "150 FCFA" would not match.
      const less = /50,000 FCFA.*\D50 FCFA.* · Paid · /;
      // This payment was started by a call, so no dialog tells how far it is. The test asks the
      // company instead.
      await movePayments(world, 'the company is asked for 50 FCFA', async () => company.isBusy('deposits'));
      await end('deposits');
      await movePayments(world, 'the 50 FCFA are paid out', async () => company.isBusy('payouts'));
      await end('payouts');
      await movePayments(world, 'Bih reads that it was less', () => message(bih, less).isVisible());
      await bothSee(less);
      await saveScreenshot(bih, 'requestLess');

      // The pay-out fails, so the money waits for the team, which gives it back.
      company.resultOf = ({ way }) => (way === 'payouts' ? { failed: 'RECIPIENT_NOT_FOUND' } : 'COMPLETED');
      await request(bih, '3,000');
      await pay(awa, '3,000');
      await end('deposits');
      await awa.getByRole('dialog').getByText('Paid. It is being delivered.').last().waitFor();
      await end('payouts');
      await restart();
      await bothSee(/3,000 FCFA.*In progress/);
      assert.equal(await payButton(awa, '3,000').count(), 0);
      await openDeletion('3,000');
      // This relies on `openDeletion`, which has waited for another button of the same alert.
      assert.equal(await button(bih.getByRole('alert'), 'Delete for everyone').count(), 0);
      await answer(bih, 'Cancel');
      // Makes Tina's account an admin, which has to happen before it asks for the refund.
      await asTeam('rpc/claim_admin', { code: readFileSync(join(world.data, 'team-code.txt'), 'utf8').trim() });
      const [latest] = await asAwa('rpc/my_payments', { lim: 1 });
      // A rejected call gives null instead of failing the test.
      await movePayments(world, 'the team can give the money back', () =>
        asTeam('rpc/admin_payout_refund', { pid: latest.id, note: 'By hand' }).catch(() => null),
      );
      // After the refund the debt is open again, so Awa can pay once more and Bih reads that the
      // request is waiting.
      await payButton(awa, '3,000').waitFor();
      await message(bih, /3,000 FCFA.*Waiting for payment/).waitFor();
      await saveScreenshot(awa, 'requestBack');
      for (const { errors } of people) assert.deepEqual(errors, []);
    }),
);
