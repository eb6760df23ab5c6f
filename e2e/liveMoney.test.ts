import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { Locator, Page } from 'playwright-core';
import type { Transfer } from '../tests/rules/liveMoney.ts';
import { company, end, movePayments } from './company.ts';
import { answer, button, field, press, saveScreenshot, until, untilCached, waitForText } from './screen.ts';
import { openShop, openWallet } from './sellers.ts';
import { asker, findByNumber, openChat, returnTo, send, openWallet as walletTab } from './steps.ts';
import { inWorld, type Person } from './world.ts';

const APPROVE = /Check your phone: approve the payment/;
const message = (page: Page, text: string | RegExp) => page.getByRole('group').filter({ hasText: text });
const focused = (page: Page, name: string) => field(page, name).and(page.locator(':focus'));
const confirm = (page: Page, name: string) =>
  page.getByRole('dialog').last().getByRole('button', { name, exact: true }).click();

/** Starts a payment, and waits until the company has asked the payer's phone to approve it. */
async function asksPhone(start: Promise<void>): Promise<void> {
  const before = company.books.size;
  await start;
  await until('the company asks the phone for the approval', async () => company.books.size > before);
}
async function pay(page: Page, amount: string): Promise<void> {
  await asksPhone(confirm(page, `Pay ${amount} FCFA`));
  await page.getByRole('dialog').getByText(APPROVE).last().waitFor();
}
const deposits = () => [...company.books.values()].filter(({ way }) => way === 'deposits').length;

test('with real payments, payer and receiver read the truth at every step', { timeout: 400_000 }, () =>
  inWorld({ isLive: true }, async (world) => {
    const people = await Promise.all(['Awa', 'Bih', 'Che'].map((name) => world.person(name)));
    const [awaPhone, bihPhone, chePhone] = people as [Person, Person, Person];
    const [bih, che] = [bihPhone.page, chePhone.page];
    let awa = awaPhone.page;
    const [asAwa, asBih, asChe] = [asker(awaPhone), asker(bihPhone), asker(chePhone)];
    await Promise.all([openWallet(world, awaPhone), openWallet(world, bihPhone), openWallet(world, chePhone)]);

    // To a person. The app is closed before the payment was approved, and the payer tries again.
    await findByNumber(awa, bihPhone.number, 'Bih');
    await send(awa, 'Hello');
    await openChat(bih, 'Awa');
    const give = async () => {
      await press(awa, 'Send a photo');
      await press(awa, 'Send money');
      await focused(awa, 'Amount').waitFor();
      await awa.keyboard.type('2500');
    };
    await give();
    await pay(awa, '2,500');
    await untilCached(awa);
    await awa.reload();
    await awa.getByText(APPROVE).last().waitFor();
    await saveScreenshot(awa, 'pending');
    await give();
    await confirm(awa, 'Pay 2,500 FCFA');
    await awa.getByRole('dialog').getByText(APPROVE).last().waitFor();
    assert.equal(await message(bih, '2,500 FCFA').count(), 0);
    await end('deposits');
    await awa.getByRole('dialog').getByText('Paid. It is being delivered.').last().waitFor();
    await saveScreenshot(awa, 'delivering');
    assert.equal(deposits(), 1);
    await message(bih, /Sent you money.*2,500 FCFA.*In progress/).waitFor();
    await end('payouts');
    await awa.getByText('Paid to Bih', { exact: true }).waitFor();
    await press(awa, 'Done');
    await message(bih, /Sent you money.*2,500 FCFA.*Received/).waitFor();
    await message(awa, /You sent.*2,500 FCFA.*Sent/).waitFor();
    assert.equal(await message(bih, '2,500 FCFA').count(), 1);

    // A request.
    await press(bih, 'Send a photo');
    await press(bih, 'Request money');
    await focused(bih, 'Amount').waitFor();
    await bih.keyboard.type('4000');
    await press(bih, 'Send request');
    await message(awa, '4,000 FCFA').getByRole('button', { name: 'Pay', exact: true }).click();
    await pay(awa, '4,000');
    await message(bih, /4,000 FCFA.*Waiting for payment/).waitFor();
    await end('deposits');
    await awa.getByRole('dialog').getByText('Paid. It is being delivered.').last().waitFor();
    await press(awa, 'Done');
    await end('payouts');
    for (const page of [awa, bih]) await message(page, /4,000 FCFA.*Paid · .* · RUZU-/).waitFor();

    // By scan. The payer shows the last screen to the receiver, whose open wallet shows the money too.
    const chat = new URL(awa.url()).pathname;
    const bihChat = new URL(bih.url()).pathname;
    await returnTo(bih, '/wallet');
    await returnTo(awa, `/pay/${await asBih('rpc/pay_code_mine', {})}`);
    await field(awa, 'Amount').fill('1500');
    await press(awa, 'Pay 1,500 FCFA');
    await pay(awa, '1,500');
    await end('deposits');
    await awa.getByRole('dialog').getByText('Paid. It is being delivered.').last().waitFor();
    await confirm(awa, 'Done');
    await waitForText(awa, 'Paid. It is being delivered.');
    assert.equal(await awa.getByText('Paid to Bih', { exact: true }).count(), 0);
    await end('payouts');
    await waitForText(awa, 'Paid to Bih');
    await bih.getByText('+1,500 FCFA').waitFor();
    await returnTo(bih, bihChat);
    await returnTo(awa, chat);

    // A protected payment, approved on a phone that is lost before its app knows. The seller clears the chat.
    await press(awa, 'Send a photo');
    await press(awa, 'Protected payment');
    await field(awa, 'Amount').fill('10000');
    await field(awa, 'What are you buying?').fill('A goat');
    await pay(awa, '10,000');
    await awa.close();
    await end('deposits');
    const goat = (page: Page): Locator => message(page, 'A goat');
    await movePayments(world, 'Bih reads of the payment', () => goat(bih).isVisible());
    await press(bih, 'More options');
    await press(bih, 'Clear chat');
    await confirm(bih, 'Clear chat');
    await message(bih, 'Hello').waitFor({ state: 'detached' });
    await goat(bih)
      .getByText(/^The buyer has paid/)
      .waitFor();
    await saveScreenshot(bih, 'cleared');
    await awaPhone.openApp();
    awa = awaPhone.page;
    await walletTab(awa);
    await press(awa, /^To Bih .*−10,000 FCFA.*Held/);
    await awa.getByRole('dialog').getByText('A goat').last().waitFor();
    await saveScreenshot(awa, 'panel');
    // A phone that is turned shows the wide layout.
    const size = awa.viewportSize()!;
    await awa.setViewportSize({ width: 1440, height: 900 });
    await awa.getByRole('dialog').getByText('A goat').last().waitFor();
    await saveScreenshot(awa, 'panelWide');
    await awa.setViewportSize(size);
    // The payout fails, so the money waits for the team.
    company.resultOf = ({ way }) => (way === 'payouts' ? { failed: 'RECIPIENT_NOT_FOUND' } : 'COMPLETED');
    await confirm(awa, 'I received it');
    await confirm(awa, 'Yes');
    await awa.getByRole('dialog').getByText('Sending the money…').last().waitFor();
    await end('payouts');
    const payout = [...company.books.values()].at(-1)!;
    const { looks } = payout;
    await movePayments(world, 'the backend reads that it failed', async () => payout.looks > looks);
    await goat(bih).getByText('Sending the money…').last().waitFor();
    await confirm(awa, 'Close');
    company.resultOf = () => 'COMPLETED';

    // Phone credit and a bill, which the team delivers.
    await press(awa, 'Phone credit');
    await awa.getByRole('radio', { name: '500 FCFA', exact: true }).click();
    await press(awa, 'Pay 500 FCFA');
    await pay(awa, '500');
    await end('deposits');
    await awa.getByText('Paid. It is being delivered.').last().waitFor();
    await press(awa, 'Done');
    await press(awa, 'Back');
    await press(awa, /ENEO/);
    await field(awa, 'Contract number').fill('200 120 039');
    await field(awa, 'Amount').fill('7000');
    await press(awa, 'Pay 7,000 FCFA');
    await pay(awa, '7,000');
    await returnTo(awa, '/wallet');
    const waiting = awa.getByText(/7,000 FCFA.* · Check your phone/);
    await waiting.waitFor();
    await saveScreenshot(awa, 'waiting');
    await end('deposits');
    await waiting.waitFor({ state: 'detached' });
    await awa
      .getByText(/· In progress$/)
      .nth(1)
      .waitFor();

    // An order. Its page doesn't offer to pay again while the payment waits.
    await openShop(world, chePhone, { name: 'Mama Che', category: 'food', city: 'Douala' }, [
      { name: 'Ndolé', price: 3500 },
    ]);
    await awa.goto(`${world.url}/s/${chePhone.id}`);
    await press(awa, /^Ndolé/);
    await press(awa, 'Add to order');
    await press(awa, /^View order/);
    await press(awa, 'Send order');
    await press(awa, 'Pay 3,500 FCFA');
    await pay(awa, '3,500');
    await awa.reload();
    await awa.getByText(APPROVE).last().waitFor();
    assert.equal(await button(awa, 'Pay 3,500 FCFA').count(), 0);
    await returnTo(che, new URL(awa.url()).pathname);
    await press(che, 'Decline');
    await answer(che, 'Yes');
    await che.getByRole('alert').getByText('Protected payment in progress…').waitFor();
    await answer(che, 'OK');
    await end('deposits');
    await button(awa, 'I received it').waitFor();
    await saveScreenshot(awa, 'order');
    await che.getByText(/^The buyer has paid/).waitFor();

    // A tontine due.
    const tid: string = await asAwa('rpc/tontine_create', {
      p_name: 'Njangi',
      p_emoji: '🤝',
      p_amount: 5000,
      p_freq: 'weekly',
      p_max: 3,
      p_order: 'join',
      p_start: new Date(Date.now() + 86_400_000),
      p_fine_mode: 'none',
      p_fine_value: 0,
      p_grace_hours: 24,
      p_note: '',
      p_max_hands: 1,
      p_max_mult: 1,
      p_fine_absent: 0,
      p_fine_late_meeting: 0,
    });
    const { tontine } = await asAwa('rpc/tontine_view', { tid });
    for (const join of [asBih, asChe]) await join('rpc/tontine_join', { p_code: tontine.code });
    await asAwa('rpc/tontine_start_now', { tid });
    await returnTo(bih, `/tontine/${tid}`);
    // The due is collected from everybody at the next full minute, perhaps just now.
    const isAsked = waitForText(bih, /Waiting for your PIN/);
    await Promise.race([isAsked, press(bih, 'Pay 5,000 FCFA now')]).catch(() => {});
    await isAsked;
    const isDue = ({ amount, phone }: Transfer) => amount === 5000 && phone.endsWith(bihPhone.number);
    await until('the company asks Bih for the due', async () => [...company.books.values()].some(isDue));
    await bih.reload();
    await waitForText(bih, /Waiting for your PIN/);
    await end('deposits');
    await waitForText(bih, '✓ Paid');
    await returnTo(awa, `/tontine/${tid}`);
    await waitForText(awa, '✓ Paid');
    await saveScreenshot(awa, 'tontine');
    for (const { errors } of people) assert.deepEqual(errors, []);
  }),
);
