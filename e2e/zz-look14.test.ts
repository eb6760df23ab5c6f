import { test } from 'node:test';
import type { Page } from 'playwright-core';
import { bubble, chatsTab, findByNumber, newGroup, openChat, send } from './steps.ts';
import { inWorld } from './world.ts';

const OUT = '/tmp/app14/shots';
const shot = async (page: Page, name: string) => {
  await page.waitForTimeout(700);
  await page.screenshot({ path: `${OUT}/${name}.png` });
};
const button = (page: Page, name: string | RegExp) => page.getByRole('button', { name, exact: true });
const open = async (page: Page, path: string) => {
  await page.evaluate((to) => {
    history.pushState({ id: 'x' }, '', to);
    location.reload();
  }, path);
  await page.waitForTimeout(2500);
};

test('look', { timeout: 560_000 }, () =>
  inWorld({}, async (world) => {
    const awa = await world.person('Awa');
    const bih = await world.person('Bih');
    const { page } = awa;
    await findByNumber(page, bih.number, bih.name);
    await send(page, 'Hello you');
    await send(page, 'Pull me');
    const chat = new URL(page.url()).pathname;
    await bubble(page, 'Pull me', '(Sent|Delivered|Read)').waitFor();
    await page.waitForTimeout(500);
    const box = (await bubble(page, 'Pull me').boundingBox())!;
    const [x0, y0] = [box.x + box.width - 60, box.y + 12];
    await page.evaluate(() => {
      let n = 0;
      new MutationObserver((l) => { n += l.length; (window as any).changes = n; }).observe(document.querySelector('#root')!, { childList: true, subtree: true });
    });
    await page.mouse.move(x0, y0);
    await page.mouse.down();
    for (let x = 0; x <= 90; x += 6) await page.mouse.move(x0 - x, y0);
    await shot(page, 's1');
    console.error('dom changes', await page.evaluate(() => (window as any).changes));
    await page.mouse.up();
    await page.waitForTimeout(900);
    await shot(page, 's2');
    console.error('style after', await bubble(page, 'Pull me').getAttribute('style'));
    await button(page, 'Cancel').click();
    await page.route(/rest\/v1\/messages/, (route) =>
      route.request().method() === 'POST'
        ? route.fulfill({ status: 403, contentType: 'application/json', body: '{"code":"42501","message":"cannot send"}' })
        : route.continue(),
    );
    await page.getByRole('textbox', { name: 'Message', exact: true }).fill('fails');
    await button(page, 'Send').click();
    await bubble(page, 'fails', 'Not sent').waitFor();
    await page.setViewportSize({ width: 1440, height: 900 });
    const at = Date.now();
    await open(page, chat);
    await bubble(page, 'fails').waitFor();
    console.error('failed one is back after', Date.now() - at);
    await shot(page, 's3');
  }),
);
