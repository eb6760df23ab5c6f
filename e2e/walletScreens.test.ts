/*
 * Leads Awa through the wallet: splitting a bill, sending, requesting, paying a sale by QR code,
 * buying credit, paying a bill, and setting limits. Bih is the other side, and their phone shows
 * whether the money and the requests arrive. The sections build on each other: the request from
 * the split bill is looked up in Bih's chat much later, and freezing comes last because payments
 * are refused from then on. Most payments go through payNow, which expects the sheet to be open
 * already.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { Page } from 'playwright-core';
import { button, field } from './screen.ts';
import {
  chatsTab,
  findByNumber,
  leaveChat,
  openChat,
  openWallet,
  send,
  setUpWallet,
  signUp,
  waitForChat,
} from './steps.ts';
import { inWorld } from './world.ts';

const radio = (page: Page, name: string | RegExp) => page.getByRole('radio', { name, exact: true });
const message = (page: Page, text: string | RegExp) => page.getByRole('group').filter({ hasText: text });
/**
 * These notices have the role alert, while the payment sheet has the role dialog. The two can't be
 * mistaken for each other.
 */
const dialog = (page: Page, text: string | RegExp) => page.getByRole('alert').filter({ hasText: text });

/** Confirms the payment sheet after checking the recipient and the amount. */
async function payNow(page: Page, to: string, amount: string): Promise<void> {
  // No PIN is typed here, so this suits only payments for which the sheet goes from Pay straight
  // to Done.
  const sheet = page.getByRole('dialog');
  await sheet.getByText(to).first().waitFor();
  await sheet.getByRole('button', { name: `Pay ${amount} FCFA`, exact: true }).click();
  await sheet.getByRole('button', { name: 'Done', exact: true }).click();
}

test('the wallet sends, requests, splits, pays by QR code, buys credit and can be frozen', { timeout: 400_000 }, () =>
  inWorld({}, async (world) => {
    const [awaPhone, bihPhone] = [await world.person('Awa'), await world.person('Bih')];
    const [awa, bih] = [awaPhone.page, bihPhone.page];
    // Bih's phone isn't touched again until the first payment has arrived, which is why their
    // wallet is still open at that point.
    await setUpWallet(bihPhone);
    await findByNumber(awa, bihPhone.number, 'Bih');
    await send(awa, 'Hello');
    await leaveChat(awa);

    // Whoever splits a bill without a number for the money adds one first, and finds the form as it was.
    await openWallet(awa);
    await button(awa, 'Split a bill').click();
    // The odd total tests the rounding: 1001 shared by 2 is 500.5, and each share is rounded up to
    // 501.
    await field(awa, 'Total of the bill').fill('1001');
    await awa.getByRole('checkbox', { name: /^Bih/ }).click();
    // A locator looks for its element anew at every use, so the same one serves before and after
    // the number is added.
    const sendAll = button(awa, 'Send the requests');
    await sendAll.click();
    // The app suggests the account's own number.
    await button(awa, 'Save').click();
    await awa.getByText('Each pays 501 FCFA (2 people, you included)').waitFor();
    await sendAll.click();
    // The split counts 2 people with Awa, but she owes herself nothing, so only 1 request goes
    // out.
    await dialog(awa, 'Requests sent to 1 person.').getByRole('button').click();

    // After sending, the chat opens and shows the payment on both phones.
    await openWallet(awa);
    await button(awa, 'Send money').click();
    await button(awa, /^Bih/).click();
    // Waits until the form is really open; otherwise Escape could be pressed while the list of
    // people is still showing.
    await radio(awa, '2,000').waitFor();
    // Escape goes back to the list of people and stays in the wallet.
    await awa.keyboard.press('Escape');
    await button(awa, /^Bih/).click();
    await radio(awa, '2,000').click();
    await field(awa, 'What is it for? (optional)').fill('Tomatoes');
    await button(awa, 'Continue').click();
    await payNow(awa, 'Bih', '2,000');
    await waitForChat(awa, 'Bih');
    await message(awa, /2,000 FCFA.*Tomatoes/).waitFor();
    // The open wallet of the receiver shows that the payment has ended.
    await bih.getByText(/^\d\d:\d\d · TEST$/).waitFor();
    await leaveChat(awa);
    await openWallet(awa);
    // The sign before the amount is a true minus, not the hyphen of the keyboard, and the pattern
    // has to use the same character.
    await button(awa, /^To Bih .*−2,000 FCFA.*TEST/).waitFor();

    // Requests money.
    await button(awa, 'Request money').click();
    await button(awa, /^Bih/).click();
    await field(awa, 'Amount').fill('900');
    await button(awa, 'Send request').click();
    await waitForChat(awa, 'Bih');
    await leaveChat(awa);
    await chatsTab(bih).click();
    await openChat(bih, 'Awa');
    await message(bih, '900 FCFA').waitFor();
    await message(bih, /501 FCFA.*Bill split: total 1,001 FCFA/).waitFor();
    await leaveChat(bih);

    // A QR code for a sale works only once. Whoever scans it again sees that they have paid.
    await openWallet(bih);
    await button(bih, 'My QR code').click();
    await bih.getByRole('img', { name: 'My QR code' }).waitFor();
    await button(bih, 'Ask for an amount').click();
    await field(bih, 'Amount').fill('700');
    await field(bih, 'What is it for? (optional)').fill('Two loaves');
    // Starts listening before the click, because an answer that came earlier than the listener
    // would be missed. The body of the answer is the code itself, as a JSON string.
    const sale = bih.waitForResponse(/pay_code_sale/);
    await button(bih, 'Show the QR code').click();
    const code: string = await (await sale).json();
    // The code is valid for 30 minutes, and the pattern accepts 29:50 to 29:59. The countdown has
    // to be seen within its first ten seconds.
    await bih.getByText(/^Valid for 29:5\d$/).waitFor();
    // Opens the address of the code directly, in place of a camera. Each scan is a full page load,
    // so the second one can't rely on anything the first left in memory.
    const scan = () => awa.goto(`${world.url}/pc/${code}`);
    await scan();
    await awa.getByText('Two loaves').waitFor();
    await button(awa, 'Pay 700 FCFA').click();
    await payNow(awa, 'Bih', '700');
    await awa.getByRole('heading', { name: 'Paid to Bih' }).waitFor();
    await bih.getByText('From Awa', { exact: true }).filter({ visible: true }).waitFor();
    // count() doesn't wait, so the payment has to appear on Bih's screen first. Once the sale is
    // paid, its QR code must be gone.
    assert.equal(await bih.getByRole('img', { name: 'My QR code' }).count(), 0);
    await scan();
    await awa.getByRole('heading', { name: 'Paid to Bih' }).waitFor();
    assert.equal(await button(awa, /^Pay/).count(), 0);
    await button(awa, 'Back').click();

    // A payment link still opens after the visitor has signed up.
    const che = await world.phone({ at: `${world.url}/pay/${bihPhone.id}` });
    await signUp(che.page, 'Che', che.page.getByRole('heading', { name: 'Bih', exact: true }));
    await che.context.close();

    // Pays for phone credit and bills.
    await openWallet(awa);
    await button(awa, 'Phone credit').click();
    await radio(awa, '500 FCFA').click();
    await button(awa, 'Pay 500 FCFA').click();
    await payNow(awa, 'MTN', '500');
    await button(awa, 'Back').click();
    await button(awa, /ENEO/).click();
    await field(awa, 'Contract number').fill('200 120 039');
    await button(awa, 'Check my bill').click();
    // Awa never enters this amount; it comes from looking up the contract number.
    await button(awa, 'Pay 22,000 FCFA').click();
    await payNow(awa, 'ENEO', '22,000');
    await button(awa, 'Back').click();
    await button(awa, 'Orders').click();
    await awa.getByText("You haven't ordered anything yet").waitFor();
    await button(awa, 'Back').click();

    // Sets limits and freezes the wallet.
    await button(awa, 'Security').click();
    // A limit of 25,000 is saved at once, while raising it to 100,000 afterwards starts only in 24
    // hours. The order matters, because the second step has to be a rise. last() picks the later
    // one where several choices read the same.
    await radio(awa, '25,000').last().click();
    await button(awa, 'Save').click();
    await dialog(awa, 'Limits saved.').getByRole('button').click();
    await radio(awa, '100,000').last().click();
    await button(awa, 'Save').click();
    await dialog(awa, 'starts in 24 hours').getByRole('button').click();
    await awa.getByText(/A higher limit is on its way/).waitFor();
    await button(awa, 'Freeze').click();
    await dialog(awa, 'Freeze my wallet').getByRole('button', { name: 'Freeze', exact: true }).click();
    await awa.getByText('Your wallet is frozen').waitFor();
    // Unfreezing starts a one-hour wait, so the wallet is still frozen when Awa tries to buy
    // credit below.
    await button(awa, 'Unfreeze').click();
    await dialog(awa, 'one-hour wait').getByRole('button').click();
    await button(awa, 'Back').click();
    await button(awa, 'Phone credit').click();
    await radio(awa, '100 FCFA').click();
    await button(awa, 'Pay 100 FCFA').click();
    // payNow doesn't fit here: it would wait for Done, which a refused payment doesn't reach.
    await awa.getByRole('dialog').getByRole('button', { name: 'Pay 100 FCFA' }).click();
    await awa.getByText('Your wallet is frozen. Unfreeze it in Wallet › Security to pay.').waitFor();

    assert.deepEqual(awaPhone.errors, []);
    assert.deepEqual(bihPhone.errors, []);
  }),
);
