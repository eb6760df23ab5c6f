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
const open = (page: Page, path: string) =>
  page.evaluate((to) => {
    history.pushState({ id: 'x' }, '', to);
    location.reload();
  }, path);

test('look', { timeout: 560_000 }, () =>
  inWorld({}, async (world) => {
    const awa = await world.person('Awa');
    const bih = await world.person('Bih');
    const { page } = awa;
    await page.setViewportSize({ width: 360, height: 640 });
    await findByNumber(page, bih.number, bih.name);
    await send(page, 'Hello you');
    const chat = new URL(page.url()).pathname;
    await button(page, 'Back').click();
    await newGroup(page, 'Kitchen', [bih.name]);
    await send(page, 'Who brings the drinks?');
    const group = new URL(page.url()).pathname;
    await button(page, 'Back').click();
    await page.getByRole('tab', { name: 'Me' }).click();
    await button(page, /^App language/).click();
    await page.getByText('العربية').click();
    await page.waitForTimeout(2500);
    await shot(page, 'ar-me');
    for (const path of ['/chats', chat, group, group.replace('chat', 'group'), '/settings/privacy', '/settings/chats', '/settings/notifications', '/settings/encryption', '/settings/storage', '/settings/calls', '/contacts', '/new-chat', '/wallet', '/help', '/profile-edit', '/settings/pin', '/settings/devices']) {
      await open(page, path);
      await page.waitForTimeout(2500);
      await shot(page, `ar${path.replace(chat, '-chat').replace(group, '-group').replaceAll('/', '-').slice(0, 30)}`);
    }
  }),
);
