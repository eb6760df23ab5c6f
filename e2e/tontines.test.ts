import assert from 'node:assert/strict';
import { join } from 'node:path';
import { test } from 'node:test';
import type { Page } from 'playwright-core';
import { openDatabase } from '../backend/db/open.ts';
import { ageTontineSql } from '../tests/support/tontineClock.ts';
import { NO_FAULTS } from './badNetwork.ts';
import { button, field } from './screen.ts';
import { openWallet, setUpWallet } from './steps.ts';
import { inWorld, type World } from './world.ts';

const radio = (page: Page, name: string) => page.getByRole('radio', { name, exact: true });
const text = (page: Page, words: string | RegExp) => page.getByText(words).filter({ visible: true }).first();

async function openTontines(page: Page): Promise<void> {
  await openWallet(page);
  await button(page, 'Tontine').click();
  await text(page, /A tontine \(njangi\) that runs by itself/).waitFor();
}

/** Leaves the tontine and opens it again, which reloads it. */
async function look(page: Page): Promise<void> {
  await button(page, 'Back').click();
  await button(page, /Market women/).click();
  await text(page, 'How it works').waitFor();
}

async function pay(page: Page, amount: string): Promise<void> {
  await button(page, `Pay ${amount} FCFA now`).click();
  await button(page, `Pay ${amount} FCFA now`).waitFor({ state: 'detached' });
}

/** Moves the tontine's dates into the past. The backend must be stopped for this. */
async function pass(world: World, tid: string, time: string): Promise<void> {
  await world.stopBackend();
  const database = await openDatabase({ folder: join(world.data, 'db') });
  await database.asOwner(ageTontineSql(tid, time));
  await database.close();
  await world.restart();
}

test('three friends run a tontine: each pays, each receives once, late payers are fined', { timeout: 300_000 }, () =>
  // The proxy keeps the backend's address when it starts again.
  inWorld({ network: NO_FAULTS }, async (world) => {
    const people = await Promise.all(['Ada', 'Ben', 'Cleo'].map((name) => world.person(name)));
    const [ada, ben, cleo] = people.map(({ page }) => page) as [Page, Page, Page];
    await Promise.all(
      people.map(async (person) => {
        await setUpWallet(person);
        await openTontines(person.page);
      }),
    );

    await button(ada, 'Create a tontine').click();
    await field(ada, 'Name').fill('Market women');
    await field(ada, 'Contribution per member (FCFA)').fill('10 000');
    await radio(ada, 'every week').click();
    await radio(ada, 'Order of joining').click();
    await field(ada, 'Fine for being absent at a physical meeting (FCFA, 0 = none)').fill('300');
    await button(ada, 'Create tontine').click();
    await text(ada, 'Invite code').waitFor();
    const code = await ada
      .getByText(/^[A-Z2-9]{8}$/)
      .last()
      .innerText();
    const tid = ada.url().split('/').pop()!;

    for (const page of [ben, cleo]) {
      await button(page, 'Join with a code').click();
      await field(page, 'Invite code').fill(code.toLowerCase());
      await button(page, 'Find').click();
      await text(page, /By joining you agree to pay 10,000 FCFA every week/).waitFor();
      await button(page, 'Join this tontine').click();
      await text(page, 'How it works').waitFor();
    }
    await look(ada);
    await button(ada, 'Start now').click();
    await button(ada, 'OK').click();
    await text(ada, 'You receive this round').waitFor();

    // Ben pays but misses the meeting. Cleo pays late.
    await look(ben);
    await text(ben, 'Ada receives').waitFor();
    await pay(ben, '10,000');
    await ada.getByRole('radiogroup', { name: 'Ben' }).getByRole('radio', { name: 'Absent' }).click();
    await look(ben);
    await text(ben, 'Absence fine').waitFor();
    await pay(ben, '300');
    await pass(world, tid, '25 hours');
    await look(cleo);
    await pay(cleo, '10,500');
    await look(ada);
    await text(ada, '20,800 FCFA').waitFor();

    // Ada pays for herself, and also for Cleo with a code that Cleo sent her.
    await pass(world, tid, '6 days');
    await look(cleo);
    const answer = cleo.waitForResponse(/tontine_sponsor_code/);
    await button(cleo, 'Ask someone to pay').click();
    const help: string = await (await answer).json();
    await look(ada);
    await pay(ada, '10,000');
    await button(ada, 'Back').click();
    await button(ada, 'Pay for a member').click();
    await field(ada, 'Invite code').fill(help);
    await button(ada, 'Find').click();
    await text(ada, 'For Cleo').waitFor();
    await button(ada, 'Pay 10,000 FCFA').click();
    await text(ada, 'Thank you! The member was told you paid.').waitFor();

    await pass(world, tid, '7 days');
    await button(ada, 'Back').click();
    await button(ada, /Market women.*You owe 10,000 FCFA/).click();
    await look(ben);
    await Promise.all([pay(ada, '10,000'), pay(ben, '10,000')]);
    await button(ben, 'Group chat').click();
    for (const line of ['Ada paid the contribution of Cleo.', 'Tontine "Market women" is complete. 🎉']) {
      await text(ben, line).waitFor();
    }
    for (const { errors } of people) assert.deepEqual(errors, []);
  }),
);
