/** Networks that seem to work: captive portals, and connections that stay open without an answer. */

import { test } from 'node:test';
import type { Page } from 'playwright-core';
import { NO_FAULTS } from './badNetwork.ts';
import { answer, button, fill, press, waitForText } from './screen.ts';
import { bubble, findByNumber, leaveChat, openChat, send, sendPhoto, waitForPhoto } from './steps.ts';
import { inWorld, type Person, type World } from './world.ts';

/** A screen that was opened meanwhile may offer to try again. */
async function untilLoaded(page: Page, name: RegExp): Promise<void> {
  const again = button(page, 'Try again');
  await button(page, name).or(again).first().waitFor();
  if (await again.isVisible()) await again.click();
  await button(page, name).waitFor();
}

const openTab = (page: Page, name: string) => page.getByRole('tab', { name }).click();

/** Awa writes to Bih, and opens two tabs for the first time, while all requests meet the trap. */
async function writeInto(
  world: World,
  trap: Parameters<World['setTrap']>[0],
  meanwhile?: (awa: Person) => Promise<void>,
) {
  const [awa, bih] = await Promise.all([world.person('Awa'), world.person('Bih')]);
  const { page } = awa;
  const photo = await page.screenshot({ type: 'jpeg', clip: { x: 0, y: 0, width: 300, height: 60 } });
  await findByNumber(page, bih.number, 'Bih');
  await send(page, 'Before');
  await openChat(bih.page, 'Awa');
  await bubble(page, 'Before', 'Read').waitFor();

  world.setTrap(trap);
  await send(page, 'From the hotel');
  await sendPhoto(page, photo, 'My room');
  await page.waitForTimeout(3000);
  await bubble(page, 'From the hotel', 'Sending').waitFor();
  await bubble(page, '📷 Photo', 'Sending').waitFor();
  await leaveChat(page);
  await openTab(page, 'Wallet');
  await openTab(page, 'Me');
  await meanwhile?.(awa);

  world.setTrap();
  await Promise.all([
    bubble(bih.page, 'From the hotel').waitFor(),
    waitForPhoto(bih.page, 'My room'),
    untilLoaded(page, /^Delete my account/),
  ]);
  await openTab(page, 'Wallet');
  await untilLoaded(page, /Add your Mobile Money number/);
}

test('behind a captive portal nothing counts as done, and afterwards all of it is', () =>
  inWorld({ network: NO_FAULTS }, (world) => writeInto(world, { answer: 'page' })));

test('what was sent into a silent connection arrives soon after the network is back', () =>
  inWorld({ network: NO_FAULTS }, (world) => writeInto(world, { answer: 'none' })));

test('only the backend deletes an account, not a captive portal', () =>
  inWorld({ network: NO_FAULTS }, async (world) => {
    const { page, number } = await world.person('Awa');
    await openTab(page, 'Me');
    await press(page, /^Delete my account/);
    await fill(page, 'Type your phone number to confirm', `+237 ${number}`);
    // Enabled once the app knows whether the account has a PIN.
    await button(page, 'Delete my account').click({ trial: true });
    world.setTrap({ answer: 'page' });
    await press(page, 'Delete my account');
    await answer(page, 'Delete');
    await waitForText(page, /^Couldn't delete the account/);
  }));
