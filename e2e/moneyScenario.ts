/** One scenario with a shop, a disputed order, a tontine round, a move to a new phone and a deleted account. */
import assert from 'node:assert/strict';
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Locator, Page } from 'playwright-core';
import { button, field } from './screen.ts';
import { bubble, chatLine, chatsTab, findByNumber, leaveChat, openChat, returnTo, send } from './steps.ts';
import type { Person, World } from './world.ts';

const text = (page: Page, words: string | RegExp) => page.getByText(words).filter({ visible: true }).first();
const tab = (page: Page, name: RegExp) => page.getByRole('tab', { name }).click();

/** Repeats an action until its result appears, as users do when the app reports a failure on a bad network. */
async function until(page: Page, sign: Locator, act: () => Promise<unknown>): Promise<void> {
  const alert = page.getByRole('alert').getByRole('button').last();
  const problem = page
    .getByText(/try again|no internet|could(n't| not)|didn't work/i)
    .filter({ visible: true })
    .first();
  for (let tries = 0; tries < 15; tries += 1) {
    await act();
    await sign.or(alert).or(problem).first().waitFor();
    if (await sign.isVisible()) return;
    if (await alert.isVisible()) await alert.click();
  }
  assert.fail(`Tried in vain: ${sign}`);
}
/** Trying again may find the button still busy, and then gone. */
const press = (page: Page, name: string | RegExp, sign: Locator) =>
  until(page, sign, () =>
    button(page, name)
      .first()
      .click({ timeout: 10_000 })
      .catch(() => {}),
  );

/** Confirms the payment sheet and waits until the payment has succeeded. */
async function pay(page: Page, amount: string): Promise<void> {
  const sheet = page.getByRole('dialog');
  const done = sheet.getByRole('button', { name: 'Done', exact: true });
  await until(page, done, () => sheet.getByRole('button', { name: `Pay ${amount} FCFA`, exact: true }).click());
  await done.click();
  await done.waitFor({ state: 'detached' });
}

async function openMoney(page: Page, number: string): Promise<void> {
  await tab(page, /^Wallet/);
  await button(page, /Add your Mobile Money number/).click();
  await page.waitForFunction(
    () => document.querySelector<HTMLInputElement>('input[inputmode=tel], input[type=tel]')?.value,
  );
  assert.equal((await field(page, 'Mobile Money number').inputValue()).replace(/\D/g, ''), number);
  await press(page, 'Save', button(page, /^My Mobile Money (MTN MoMo|Orange)/));
}

/** `disturb` is called at the moments when a network or backend fault does the most harm. */
export async function moneyScenario(world: World, disturb = async () => {}): Promise<void> {
  const names = ['Rose', 'Ali', 'Cleo', 'Dora', 'Tina'];
  const people = await Promise.all(names.map((name) => world.person(name, { allows: ['microphone'] })));
  const [rose, ali, cleo, dora] = people as [Person, Person, Person, Person];
  const [seller, buyer, friend, leaver, team] = people.map(({ page }) => page) as [Page, Page, Page, Page, Page];
  await Promise.all([rose, ali, cleo].map(({ page, number }) => openMoney(page, number)));

  // Rose opens her shop.
  await tab(seller, /^Me/);
  await button(seller, /^Business tools/).click();
  await seller.getByRole('switch', { name: /^Business profile/ }).click();
  await field(seller, 'Business name (shown in Shops)').fill('Rose Couture');
  await seller.getByRole('radio', { name: 'Tailors & fabrics' }).click();
  await field(seller, 'City or town (e.g. Douala)').fill('Kribi');
  const listed = seller.getByRole('switch', { name: /^Show my shop in Shops/ });
  // The switch also saves the typed texts, and only then the button disappears. After a failure it moves back.
  const saved = seller.locator('#root:not(:has([aria-label="Save"]))');
  await until(seller, saved, async () => {
    if (!(await listed.isChecked())) await listed.click();
  });
  await button(seller, 'Back').click();
  // The row shows the shop's name after the profile has reloaded.
  await button(seller, /^(My shop|Rose Couture)/).click();
  await seller.getByRole('checkbox', { name: 'Add 3 products' }).click();
  await field(seller, /name/i).first().fill('Wax print dress');
  await field(seller, /^Price/i)
    .first()
    .fill('18000');
  await press(seller, 'Save', seller.getByRole('heading', { name: 'My shop', exact: true }));

  // Ali finds the shop, asks a question and calls.
  await tab(buyer, /^Discover/);
  await button(buyer, /^Rose Couture/).click();
  await buyer.getByRole('link', { name: 'View shop profile' }).click();
  await button(buyer, 'Message').click();
  await send(buyer, 'Have you got it in blue?');
  await returnTo(seller, '/chats');
  await tab(seller, /^Market/);
  await button(seller, /^Client/)
    .first()
    .click();
  await bubble(seller, 'Have you got it in blue?').waitFor();
  await send(seller, 'And in red');
  await bubble(buyer, 'And in red').waitFor();
  // On a bad network a call may fail to start, sometimes while the seller is answering. The buyer is then back in the
  // chat and calls again.
  const [call, answer] = [button(buyer, 'Voice call'), button(seller, 'Answer')];
  const [clock, sellersClock] = [buyer, seller].map((page) => text(page, /^\d:\d\d$/)) as [Locator, Locator];
  for (let tries = 0; tries < 6 && !(await clock.isVisible()); tries += 1) {
    await call.click();
    await call.waitFor({ state: 'hidden' });
    await Promise.race([answer.waitFor(), call.waitFor()]);
    await answer.click({ timeout: 5000 }).catch(() => {});
    await clock.or(call).first().waitFor();
  }
  await sellersClock.waitFor();
  await button(buyer, 'Hang up').click();
  await bubble(buyer, 'And in red').waitFor();
  // Both find the chat again after reading it.
  for (const [page, name] of [
    [buyer, /^Rose Couture/],
    [seller, /^Client/],
  ] as const) {
    await returnTo(page, '/chats');
    await tab(page, /^Market/);
    await button(page, name).first().waitFor();
  }

  // Ali orders and pays. The dress doesn't fit, so he opens a dispute and the team decides it.
  await returnTo(buyer, `/business/catalogue?owner=${rose.id}&name=Rose%20Couture`);
  await button(buyer, /^Wax print dress/).click();
  await button(buyer, 'Add to order').click();
  await button(buyer, /^View order/).click();
  await press(buyer, 'Send order', button(buyer, 'Pay 18,000 FCFA'));
  await button(buyer, 'Pay 18,000 FCFA').click();
  await disturb();
  await pay(buyer, '18,000');
  await text(buyer, /^Paid/).waitFor();
  await button(buyer, 'Report a problem').click();
  await field(buyer, 'What happened?').fill('Two sizes too small');
  await until(buyer, text(buyer, '“Two sizes too small”'), () =>
    buyer.getByRole('dialog').getByRole('button', { name: 'Send', exact: true }).click(),
  );
  await returnTo(team, '/admin');
  await field(team, 'Join the team').fill(readFileSync(join(world.data, 'team-code.txt'), 'utf8').trim());
  await press(team, 'Join the team', button(team, 'Open disputes: 1'));
  await button(team, 'Open disputes: 1').click();
  await button(team, 'Refund buyer').click();
  await until(team, text(team, 'No problems to settle. 🎉'), () =>
    team.getByRole('dialog').last().getByRole('button', { name: 'Yes', exact: true }).click(),
  );
  await text(buyer, /refunded/i).waitFor();

  // One round of a tontine.
  const openTontines = async (page: Page) => {
    await returnTo(page, '/wallet');
    await button(page, 'Tontine').click();
    await text(page, /A tontine \(njangi\) that runs by itself/).waitFor();
  };
  await Promise.all([seller, buyer, friend].map(openTontines));
  await button(seller, 'Create a tontine').click();
  await field(seller, 'Name').fill('Market women');
  await field(seller, 'Contribution per member (FCFA)').fill('5000');
  await seller.getByRole('radio', { name: 'Order of joining', exact: true }).click();
  await press(seller, 'Create tontine', text(seller, 'Invite code'));
  const code = await seller
    .getByText(/^[A-Z2-9]{8}$/)
    .last()
    .innerText();
  for (const page of [buyer, friend]) {
    await button(page, 'Join with a code').click();
    await field(page, 'Invite code').fill(code);
    await press(page, 'Find', button(page, 'Join this tontine'));
    await press(page, 'Join this tontine', text(page, 'How it works'));
  }
  const look = async (page: Page) => {
    await button(page, 'Back').click();
    await button(page, /Market women/).click();
    await text(page, 'How it works').waitFor();
  };
  await look(seller);
  await button(seller, 'Start now').click();
  await until(seller, text(seller, 'You receive this round'), () =>
    seller
      .getByRole('alert')
      .getByRole('button', { name: 'OK' })
      .click({ timeout: 2000 })
      .catch(() => {}),
  );
  await disturb();
  for (const page of [buyer, friend]) {
    await look(page);
    await press(page, 'Pay 5,000 FCFA now', text(page, 'Nothing to pay right now.'));
  }
  await look(seller);
  await text(seller, '10,000 FCFA').waitFor();

  // Cleo moves to a new phone and finds her chats there.
  await returnTo(friend, '/chats');
  await findByNumber(friend, dora.number, 'Dora');
  await send(friend, 'I have a new phone');
  await leaveChat(friend);
  await tab(friend, /^Me/);
  await button(friend, /^Move to a new phone/).click();
  const made = friend.getByText(/^[A-Z2-9]{4}-[A-Z2-9]{4}-[A-Z2-9]{4}$/);
  await press(friend, 'Make a code', made);
  const { page: next, errors } = await world.phone();
  await button(next, 'Get started').click();
  await field(next, 'Phone number').fill(cleo.number);
  await press(next, 'Send code', field(next, '6-digit code'));
  await button(next, 'Moving from another phone?').click();
  await field(next, 'Transfer code').fill(await made.innerText());
  await press(next, 'Sign in with the code', chatsTab(next));
  await openChat(next, 'Dora');
  await bubble(next, 'I have a new phone').waitFor();

  // Dora deletes her account.
  await tab(leaver, /^Me/);
  await button(leaver, /^Delete my account/).click();
  await leaver
    .locator('input')
    .and(leaver.getByLabel('Type your phone number to confirm', { exact: true }))
    .fill(`+237 ${dora.number}`);
  const sure = leaver.getByRole('alert').getByRole('button', { name: 'Delete', exact: true });
  await until(leaver, button(leaver, 'Get started'), async () => {
    await button(leaver, 'Delete my account').last().click();
    await sure.click();
    await sure.waitFor({ state: 'detached' });
  });
  await leaveChat(next);
  await next.reload();
  await chatLine(next, 'Deleted account').waitFor();
  assert.deepEqual([...people.flatMap((one) => one.errors), ...errors], []);
}
