import { test } from 'node:test';
import type { Page } from 'playwright-core';
import { bubble, findByNumber, leaveChat, newGroup, openChat, send, sendPhoto } from './steps.ts';
import { inWorld } from './world.ts';

const OUT = '/tmp/app14/shots';
const shot = async (page: Page, name: string) => {
  await page.waitForTimeout(700);
  await page.screenshot({ path: `${OUT}/${name}.png` });
};
const button = (page: Page, name: string | RegExp) => page.getByRole('button', { name, exact: true });

test('look', { timeout: 400_000 }, () =>
  inWorld({}, async (world) => {
    const awa = await world.person('Awa');
    const bih = await world.person('Bihangmenyang Nkwentianongwe-Tchatchouang');
    const { page } = awa;
    await page.setViewportSize({ width: 360, height: 640 });
    await findByNumber(page, bih.number, bih.name);
    await send(page, 'Hello you');
    await send(page, 'A second one that is somewhat longer than the first');
    await bubble(page, 'Hello you').getByText('Hello you').first().click({ button: 'right' });
    await shot(page, 'menu');
    await page.keyboard.press('Escape');
    const jpg = await page.screenshot({ type: 'jpeg' });
    await page.getByRole('button', { name: 'Send a photo' }).or(button(page, 'Attach')).first().click();
    const choosing = page.waitForEvent('filechooser');
    await button(page, 'Photos & videos').click();
    await (await choosing).setFiles([1, 2, 3, 4].map((i) => ({ name: `${i}.jpg`, mimeType: 'image/jpeg', buffer: jpg })));
    await page.getByRole('textbox', { name: 'Add a caption…', exact: true }).fill('صور من السوق اليوم');
    await page.getByRole('dialog').getByRole('button', { name: 'Send', exact: true }).click();
    await page.waitForTimeout(2500);
    await shot(page, 'album');
    await page.route(/rest\/v1\/messages/, (route) =>
      route.request().method() === 'POST'
        ? route.fulfill({ status: 403, contentType: 'application/json', body: '{"code":"42501","message":"cannot send"}' })
        : route.continue(),
    );
    await page.getByRole('textbox', { name: 'Message', exact: true }).fill('This one fails');
    await button(page, 'Send').click();
    await page.waitForTimeout(2500);
    await page.getByRole('textbox', { name: 'Message', exact: true }).fill('ok');
    await button(page, 'Send').click();
    await page.waitForTimeout(2500);
    await shot(page, 'failed');
    await page.unroute(/rest\/v1\/messages/);
    await button(page, 'Back').click();
    await shot(page, 'afterBack');
    await page.goto(world.url);
    await newGroup(page, 'Kitchen', [bih.name]);
    await send(page, 'Who brings the drinks?');
    await openChat(bih.page, 'Kitchen');
    await send(bih.page, 'I bring ginger juice');
    await leaveChat(page);
    await shot(page, 'list');
    await openChat(page, 'Kitchen');
    await button(page, /^Kitchen/).click();
    await shot(page, 'groupInfo');
    await page.goto(world.url);
    await page.getByRole('tab', { name: 'Me' }).click();
    await shot(page, 'me');
    await button(page, /^Language/).click();
    await shot(page, 'languages');
    await page.getByText('العربية').click();
    await page.waitForTimeout(1500);
    await shot(page, 'ar-me');
    for (const tab of await page.getByRole('tab').all()) {
      await tab.click();
      await shot(page, `ar-tab-${(await tab.getAttribute('aria-label')) ?? (await tab.innerText())}`);
    }
  }),
);
