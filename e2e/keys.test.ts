/** Somebody gets a new phone and has nothing but their number and their backup code. */
import assert from 'node:assert/strict';
import { once } from 'node:events';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { json } from 'node:stream/consumers';
import { test } from 'node:test';
import type { Page } from 'playwright-core';
import { chatsTab, expectMessages, findByNumber, openChat, send } from './steps.ts';
import { inWorld } from './world.ts';

const button = (page: Page, name: string | RegExp) => page.getByRole('button', { name, exact: true });
const fill = (page: Page, name: string, text: string) => page.getByLabel(name, { exact: true }).fill(text);

async function digitsIn(page: Page): Promise<string | null> {
  await button(page, /Tap to learn more/).click();
  return page.getByRole('img', { name: /^\d{5}(, \d{5}){11}$/ }).getAttribute('aria-label');
}

test('the backup code opens the old messages in a second browser, and both sides see the same digits', async (t) => {
  // The test code lets a number in on its first phone only.
  const provider = createServer(async (request, response) => {
    provider.emit('sms', await json(request));
    response.end('{}');
  });
  await once(provider.listen(0, '127.0.0.1'), 'listening');
  t.after(() => provider.close());
  const { port } = provider.address() as AddressInfo;
  Object.assign(process.env, { SMS_URL: `http://127.0.0.1:${port}`, SMS_KEY: 'key' });

  async function signIn(page: Page, number: string, newName?: string) {
    await button(page, 'Get started').click();
    await fill(page, 'Phone number', number);
    const sent = once(provider, 'sms', { signal: AbortSignal.timeout(30_000) });
    const [[{ text }]] = await Promise.all([sent, button(page, 'Send code').click()]);
    await fill(page, '6-digit code', /\d{6}/.exec(text)![0]);
    await button(page, 'Confirm').click();
    if (!newName) return;
    await fill(page, 'Your name', newName);
    await button(page, 'Continue').click();
    await chatsTab(page).waitFor();
  }

  await inWorld({}, async (world) => {
    const [old, bih, next] = await Promise.all([world.phone(), world.phone(), world.phone()]);
    await signIn(old.page, '650000001', 'Awa');
    await signIn(bih.page, '650000002', 'Bih');
    await old.page.getByRole('tab', { name: 'Me' }).click();
    await button(old.page, /^Encryption/).click();
    await button(old.page, /^No backup code yet/).click();
    for (const name of ['Backup code', 'Backup code again']) await fill(old.page, name, 'plantains at noon');
    await button(old.page, 'Save').click();
    await old.page.getByText('Backup code saved.').waitFor();
    await findByNumber(bih.page, '650000001', 'Awa');
    await send(bih.page, 'For your eyes only');

    await signIn(next.page, '650000001');
    await fill(next.page, 'Backup code', 'plantains at night');
    await button(next.page, 'Restore messages').click();
    await next.page.getByText('That backup code is not right. Try again.').waitFor();
    await fill(next.page, 'Backup code', 'plantains at noon');
    await button(next.page, 'Restore messages').click();
    await openChat(next.page, 'Bih');
    await expectMessages(next.page, ['For your eyes only']);
    assert.equal(await digitsIn(next.page), await digitsIn(bih.page));
    assert.deepEqual(next.errors, []);
  });
});
