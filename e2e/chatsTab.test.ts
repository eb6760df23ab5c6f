import { test } from 'node:test';
import { pageScript } from '../tests/pageScript.ts';
import { chatLine } from './steps.ts';
import { inWorld } from './world.ts';
import type * as Script from './writer.ts';

declare const facilities: typeof Script;

test('Pinned, muted, unread and other chat settings from the list survive a restart', { timeout: 240_000 }, () =>
  inWorld({}, async (world) => {
    const me = await world.bare(await pageScript('e2e/writer.ts'));
    await me.evaluate(async () => {
      await facilities.signUp('Awa');
      for (const title of ['Choir', 'Market', 'School', 'Football', 'Cousins']) {
        await facilities.write(await facilities.newGroup(title, []), ['Hello']);
      }
    });
    const page = await me.context().newPage();
    await page.goto(world.url);

    const filter = (name: string) => page.getByRole('radio', { name });
    const choose = async (...labels: string[]) => {
      for (const label of labels) await page.getByRole('dialog').getByText(label, { exact: true }).click();
    };
    const menu = async (chat: string, ...labels: string[]) => {
      await chatLine(page, chat).click({ button: 'right' });
      await choose(...labels);
    };
    const lines = page.getByRole('button', { name: /You: Hello/ });
    /** Waits until the list contains exactly these chats in this order. */
    const listed = async (...chats: string[]) => {
      for (const [at, hasText] of chats.entries()) await lines.nth(at).filter({ hasText }).waitFor();
      await lines.nth(chats.length).waitFor({ state: 'detached' });
    };

    await menu('Choir', 'Pin chat');
    await menu('Market', 'Mute notifications', 'Always');
    await menu('Market', 'Mark as unread');
    await menu('Market', 'Add to Favourites');
    await menu('School', 'Archive chat');
    await menu('Football', 'Leave and delete');
    await page.getByRole('alert').getByRole('button', { name: 'Leave and delete' }).click();
    await listed('Choir', 'Cousins', 'Market');

    await page.getByRole('button', { name: 'New list' }).click();
    await page.getByRole('textbox', { name: /^List name/ }).fill('Kin');
    await page.keyboard.press('Enter');
    await listed();
    await filter('Kin').click({ button: 'right' });
    await choose('Rename list');
    await page.getByRole('textbox', { name: /^List name/ }).fill('Family');
    await page.keyboard.press('Enter');
    await filter('All').click();
    await menu('Cousins', 'Add to list', 'Family');
    await page.getByRole('dialog').waitFor({ state: 'detached' });
    await filter('Family').click();
    await listed('Cousins');

    await page.reload();
    await listed('Choir', 'Cousins', 'Market');
    for (const [name, chat] of [
      ['Unread', 'Market'],
      ['Family', 'Cousins'],
      ['Favourites', 'Market'],
    ] as const) {
      await filter(name).click();
      await listed(chat);
    }
    await menu('Market', 'Unmute');
    await filter('All').click();
    await page.getByRole('button', { name: /^Archived/ }).click();
    await listed('School');
    await menu('School', 'Unarchive chat');
    await page.getByText('No archived chats.').waitFor();
  }),
);
