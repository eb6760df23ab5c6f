/*
 * Walks two users, Awa and Bih, through a group, a channel and a community, and saves screenshots
 * of the screens on the way. The steps build on each other: the group made first is later added to
 * the community, and the channel that Awa writes in is the one that Bih opens from the directory.
 * Nothing compares the images. The test fails only when a step throws, for example because an
 * expected element doesn't appear in time.
 */
import { test } from 'node:test';
import type { Page } from 'playwright-core';
import { findByNumber, inChat, leaveChat, newGroup, send } from './steps.ts';
import { inWorld } from './world.ts';

/**
 * Playwright ignores `exact` for a regular expression, so `/^Choir/` also matches longer names
 * that begin with it.
 */
const button = (page: Page, name: string | RegExp) => page.getByRole('button', { name, exact: true });
const press = (page: Page, name: string | RegExp) => button(page, name).click();
const said = (page: Page, text: string | RegExp) => page.getByText(text, { exact: true }).first().waitFor();
const answer = (page: Page, name: string) => page.getByRole('alert').getByRole('button', { name, exact: true }).click();
const fill = (page: Page, label: string, text: string) =>
  page.getByRole('textbox', { name: label, exact: true }).fill(text);

/**
 * Saves four images per name, such as `channel-360-light.png`. The light pass sets no scheme and
 * relies on the page being light already, which the last lines restore for the next call. The
 * final reload also drops state held only in the page, so callers continue from what the URL
 * brings back.
 */
async function look(page: Page, name: string) {
  for (const colorScheme of ['light', 'dark'] as const) {
    if (colorScheme === 'dark') {
      await page.emulateMedia({ colorScheme });
      await page.reload();
      await page.waitForTimeout(3000);
    }
    for (const [width, height] of [[360, 640], [1440, 900]] as const) {
      await page.setViewportSize({ width, height });
      await page.waitForTimeout(700);
      await page.screenshot({ path: `/tmp/r21/look/${name}-${width}-${colorScheme}.png` });
    }
  }
  await page.setViewportSize({ width: 390, height: 844 });
  await page.emulateMedia({ colorScheme: 'light' });
  await page.reload();
}

test('look', { timeout: 500_000 }, () =>
  inWorld({}, async (world) => {
    const [{ page: awa, errors }, { page: bih, errors: e2, number }] = await Promise.all([world.person('Awa'), world.person('Bih')]);
    await findByNumber(awa, number, 'Bih');
    await send(awa, 'Hello');
    await leaveChat(awa);
    await press(awa, 'More');
    // Playwright refuses to click when several elements match, so one has to be picked.
    await button(awa, 'New group').last().click();
    await awa.getByRole('checkbox', { name: /^Bih/ }).click();
    await press(awa, 'Next');
    await fill(awa, 'Group name', 'Choir');
    
    await press(awa, 'Create group');
    await inChat(awa, 'Choir');
    await press(awa, /^Choir/);
    await said(awa, 'Group info');
    // A member that is restricted sees it, and has no rights.
    await press(awa, /^Bih/);
    await press(awa, 'Stop them writing for a while');
    await press(awa, 'For 1 hour');
    await said(awa, /^Can't write until/);
    // The restriction was set on Awa's page. Reloading makes Bih's page fetch the group again.
    await bih.reload();
    await bih.getByRole('button', { name: /^Choir/ }).first().click();
    await bih.getByRole('heading', { name: 'Choir', exact: true }).waitFor();
    await press(bih, /^Choir/);
    await bih.getByText(/^An admin has stopped you/).last().waitFor();
    await look(bih, 'restricted');
    await awa.goto(world.url);
    await button(awa, 'New chat').first().click();
    await press(awa, 'Channels');
    await press(awa, 'Create a channel');
    await fill(awa, 'Channel name', 'Radio Hill');
    await press(awa, 'Save');
    await said(awa, 'No updates yet.');
    for (const text of ['Good morning, *Mile 4*!', 'The market opens at six.\nBring your own bags.']) {
      await fill(awa, 'Write an update…', text);
      await press(awa, 'Send');
      // `fill` replaces the field's whole content, so the first update needs time to leave before
      // the second is typed.
      await awa.waitForTimeout(1500);
    }
    await look(awa, 'channel');
    await bih.goto(world.url);
    await button(bih, 'New chat').first().click();
    await press(bih, 'Channels');
    await look(bih, 'directory');
    await press(bih, /^Radio Hill/);
    await button(bih, 'Follow').last().click();
    await button(bih, 'Following').waitFor();
    await look(bih, 'channel-reader');
    await awa.goto(`${world.url}/communities`);
    await press(awa, 'New community');
    await fill(awa, 'Community name', 'Mile 4');
    await press(awa, 'Create');
    await said(awa, 'Your community is ready');
    await press(awa, 'Add a group');
    // Without `exact`, a name that merely contains "Choir" matches too.
    await awa.getByRole('dialog').getByRole('button', { name: 'Choir' }).click();
    await button(awa, /^Choir/).waitFor();
    await look(awa, 'community');
    // The lists are only printed, so entries in them don't fail the test.
    console.log(errors, e2);
  }),
);
