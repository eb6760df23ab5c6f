/** A user signs in on a new phone with only the phone number and the backup code. */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { Page } from 'playwright-core';
import { answer, button } from './screen.ts';
import { startSms } from './sms.ts';
import { expectMessages, findByNumber, openChat, send } from './steps.ts';
import { inWorld } from './world.ts';

/**
 * The names must match exactly, because "Backup code" is also part of "Backup code again" and
 * would otherwise find both fields on the setup form.
 */
const fill = (page: Page, name: string, text: string) => page.getByLabel(name, { exact: true }).fill(text);

/**
 * Needs an open chat on the page. The digits are read from the accessible name of an image, which
 * must hold twelve groups of five digits: one group, then eleven more after commas.
 */
async function digitsIn(page: Page): Promise<string | null> {
  await button(page, /Tap to learn more/).click();
  return page.getByRole('img', { name: /^\d{5}(, \d{5}){11}$/ }).getAttribute('aria-label');
}

test('the backup code decrypts old messages in a second browser, and both people see the same security code', async (t) => {
  const signIn = await startSms(t);
  await inWorld({}, async (world) => {
    const [old, bih, next] = await Promise.all([world.phone(), world.phone(), world.phone()]);
    await signIn(old.page, '650000001', 'Awa');
    await signIn(bih.page, '650000002', 'Bih');
    await old.page.getByRole('tab', { name: 'Me' }).click();
    await button(old.page, /^Encryption/).click();
    await button(old.page, /^No backup code yet/).click();
    // Both fields must get the same words, since the code is typed twice before it can be saved.
    for (const name of ['Backup code', 'Backup code again']) await fill(old.page, name, 'plantains at noon');
    await button(old.page, 'Save').click();
    await old.page.getByText('Backup code saved.').waitFor();
    await findByNumber(bih.page, '650000001', 'Awa');
    await send(bih.page, 'For your eyes only');

    // The number is already Awa's, so this sign-in gives no name.
    await signIn(next.page, '650000001');
    // A wrong code comes first. It must be refused, and the restore can still be put off with
    // Skip.
    await fill(next.page, 'Backup code', 'plantains at night');
    await button(next.page, 'Restore messages').click();
    await next.page.getByText('That backup code is not right. Try again.').waitFor();
    await button(next.page, 'Skip').click();
    await answer(next.page, 'Skip');
    // Without the code the new browser knows that there is a message but can't show its text.
    await next.page.getByText('Encrypted message').waitFor();
    // The user has found the code.
    await next.page.getByRole('tab', { name: 'Me' }).click();
    await button(next.page, /^Encryption/).click();
    await button(next.page, 'Bring back your messages').click();
    await fill(next.page, 'Backup code', 'plantains at noon');
    await button(next.page, 'Restore messages').click();
    await next.page.getByText('For your eyes only').waitFor();
    await openChat(next.page, 'Bih');
    await expectMessages(next.page, ['For your eyes only']);
    // Bih's page is still in the chat with Awa, so both sides can open their panel here.
    assert.equal(await digitsIn(next.page), await digitsIn(bih.page));
    assert.deepEqual(next.errors, []);
  });
});
