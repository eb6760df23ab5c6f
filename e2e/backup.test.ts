/** Moving to a new phone with a backup, and deleting an account. */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { Page } from 'playwright-core';
import { pageScript } from '../tests/pageScript.ts';
import type * as LockChat from './lockChat.page.ts';
import { button, openBlankPage } from './screen.ts';
import { startSms } from './sms.ts';
import {
  bubble,
  chatLine,
  chatsTab,
  expectMessages,
  findByNumber,
  leaveChat,
  newGroup,
  openChat,
  send,
} from './steps.ts';
import { inWorld } from './world.ts';

declare const facilities: typeof LockChat;

const PASSWORD = 'plantains at noon';
const fill = (page: Page, name: string, text: string) =>
  page
    .locator('input')
    .and(page.getByLabel(name, { exact: true }))
    .fill(text);
const tab = (page: Page, name: string) => page.getByRole('tab', { name });

async function lock(page: Page, conv: string): Promise<void> {
  const { origin } = new URL(page.url());
  await openBlankPage(page, origin);
  await page.addScriptTag({ content: await pageScript('e2e/lockChat.page.ts') });
  await page.evaluate((id) => facilities.lockChat(id), conv);
  await page.goto(origin);
  await chatsTab(page).waitFor();
}

test('a new phone restores the messages, lists, locked chats and themes of the old one', {
  timeout: 300_000,
}, async (t) => {
  const signIn = await startSms(t);
  await inWorld({}, async (world) => {
    const [awa, bih, ben, next] = await Promise.all([world.phone(), world.phone(), world.phone(), world.phone()]);
    await signIn(awa.page, '650000001', 'Awa');
    await signIn(bih.page, '650000002', 'Bih');
    await signIn(ben.page, '650000003', 'Ben');
    await findByNumber(bih.page, '650000001', 'Awa');
    await send(bih.page, 'For your eyes only');
    await findByNumber(ben.page, '650000001', 'Awa');
    await send(ben.page, 'Nobody may see this');

    const { page } = awa;
    await openChat(page, 'Ben');
    const conv = new URL(page.url()).pathname.split('/').pop()!;
    await leaveChat(page);
    await lock(page, conv);
    await chatLine(page, 'Ben').waitFor({ state: 'detached' });
    await openChat(page, 'Bih');
    await expectMessages(page, ['For your eyes only']);
    await button(page, 'More options').click();
    await page.getByText('Chat theme', { exact: true }).click();
    await page.getByRole('radio', { name: 'sand' }).click();
    await page.getByRole('radio', { name: 'My message colour 3' }).click();
    await button(page, 'Back').click();
    await leaveChat(page);
    await chatLine(page, 'Bih').click({ button: 'right' });
    await page.getByText('Add to Favourites').click();

    await tab(page, 'Me').click();
    await button(page, /^Chats Theme/).click();
    await button(page, 'Chat backup').click();
    await page.getByText('No backup yet').waitFor();
    await button(page, 'Back up now').click();
    for (const name of ['Backup password', 'Backup password again']) await fill(page, name, PASSWORD);
    await page.getByRole('dialog').getByRole('button', { name: 'Back up now' }).click();
    await page.getByText('Backup done.').waitFor();
    await button(page, 'OK').click();
    await button(page, /^Last backup .* KB$/).waitFor();

    await signIn(next.page, '650000001');
    await next.page.getByRole('heading', { name: 'Restore your chats' }).waitFor();
    await fill(next.page, 'Backup password', 'plantains at night');
    await button(next.page, 'Restore').click();
    await next.page.getByText(/^Wrong password\./).waitFor();
    await fill(next.page, 'Backup password', PASSWORD);
    await button(next.page, 'Restore').click();
    await next.page.getByText('Your chats are back.').waitFor();
    await button(next.page, 'OK').click();
    await next.page.getByRole('radio', { name: 'Favourites' }).click();
    await openChat(next.page, 'Bih');
    await expectMessages(next.page, ['For your eyes only']);
    await button(next.page, 'More options').click();
    await next.page.getByText('Chat theme', { exact: true }).click();
    await next.page.getByRole('radio', { name: 'sand', checked: true }).waitFor();
    await next.page.getByRole('radio', { name: 'My message colour 3', checked: true }).waitFor();
    await button(next.page, 'Back').click();
    await leaveChat(next.page);
    await next.page.getByRole('radio', { name: 'All' }).click();
    await button(next.page, /^Locked chats/).waitFor();
    await chatLine(next.page, 'Ben').waitFor({ state: 'detached' });
    // A browser can't lock chats, but unlocks those from the backup.
    await button(next.page, /^Locked chats/).click();
    await chatLine(next.page, 'Ben').click({ button: 'right' });
    await button(next.page, 'Unlock chat').click();
    await button(next.page, 'Back').click();
    await chatLine(next.page, 'Ben').waitFor();
    assert.deepEqual([...awa.errors, ...next.errors], []);
  });
});

test('after an account is deleted its friends keep their chats, and the number can sign up again', () =>
  inWorld({}, async (world) => {
    const [awa, ben] = await Promise.all([world.person('Awa'), world.person('Ben')]);
    await findByNumber(ben.page, awa.number, 'Awa');
    await send(ben.page, 'See you');
    const { page } = awa;
    await openChat(page, 'Ben');
    await send(page, 'Goodbye');
    await leaveChat(page);
    await leaveChat(ben.page);
    await newGroup(ben.page, 'Choir', ['Awa']);
    await openChat(page, 'Choir');
    await send(page, 'Sing for me');
    await leaveChat(page);

    await tab(page, 'Me').click();
    await button(page, /^Delete my account/).click();
    const remove = button(page, 'Delete my account');
    await fill(page, 'Type your phone number to confirm', awa.number);
    await remove.and(page.locator('[aria-disabled=true]')).waitFor();
    await fill(page, 'Type your phone number to confirm', `+237 ${awa.number}`);
    await remove.click();
    await page.getByRole('alert').getByRole('button', { name: 'Delete', exact: true }).click();

    await button(page, 'Get started').click();
    await fill(page, 'Phone number', awa.number);
    await button(page, 'Send code').click();
    await fill(page, '6-digit code', '123456');
    await button(page, 'Confirm').click();
    await fill(page, 'Your name', 'Another');
    await button(page, 'Continue').click();
    await page.getByRole('heading', { name: 'Welcome, Another!' }).waitFor();
    await ben.page.reload();
    await bubble(ben.page, 'Sing for me').getByText('Deleted account').waitFor();
    await leaveChat(ben.page);
    await chatLine(ben.page, 'Deleted account').click();
    await ben.page.getByRole('heading', { name: 'Deleted account' }).waitFor();
    await expectMessages(ben.page, ['You: See you', 'Goodbye']);
    assert.deepEqual([...awa.errors, ...ben.errors, ...awa.alerts.slice(1)], []);
  }));
