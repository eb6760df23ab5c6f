/*
 * Takes two pictures of the app once both of a person's chats have been archived: the chat list in
 * a small window, then the direct chat, opened by its address, in a large dark one. Nothing is
 * compared; the pictures are for looking at.
 */
import { test } from 'node:test';
import type { Page } from 'playwright-core';
import { bubble, chatLine, chatsTab, findByNumber, newGroup, send, sendPhoto } from './steps.ts';
import { inWorld } from './world.ts';

const OUT = '/tmp/app14/shots';
const shot = async (page: Page, name: string) => {
  await page.waitForTimeout(700);
  await page.screenshot({ path: `${OUT}/${name}.png` });
};
const button = (page: Page, name: string | RegExp) => page.getByRole('button', { name, exact: true });
/**
 * `pushState` changes the address without loading anything, and the reload then starts the app
 * there. `evaluate` does not wait for that start, hence the pause.
 */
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
    await page.setViewportSize({ width: 360, height: 640 });
    await findByNumber(page, bih.number, bih.name);
    await send(page, 'Hello you');
    // Remembered while the chat is open, so that it can be opened by address after it has been
    // archived.
    const chat = new URL(page.url()).pathname;
    await open(page, '/chats');
    await newGroup(page, 'Kitchen', ['Bih']);
    await open(page, '/chats');
    for (const name of ['Kitchen', 'Bih']) {
      await chatLine(page, name).click({ button: 'right' });
      await page.getByRole('button', { name: /^Archive/ }).last().click();
      // Lets the archived chat leave the list before the next line is clicked.
      await page.waitForTimeout(1200);
    }
    await chatsTab(page).waitFor();
    await shot(page, 'd5');
    await page.emulateMedia({ colorScheme: 'dark' });
    await page.setViewportSize({ width: 1440, height: 900 });
    await open(page, chat);
    await shot(page, 'd6');
    void bubble;
  }),
);
