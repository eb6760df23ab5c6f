/*
 * Takes one person through the mini-apps in a browser and saves pictures s1 to s8 under /tmp/mini.
 * Nothing compares the pictures: the run fails when a click or a wait finds nothing in time. The
 * steps share one page, so each picture depends on what was tapped, typed and resized before it.
 */
import { test } from 'node:test';
import type { Page } from 'playwright-core';
import { openWallet, returnTo } from './steps.ts';
import { inWorld } from './world.ts';

const shot = (page: Page, name: string) => page.screenshot({ path: `/tmp/mini/${name}.png` });
test('shots', { timeout: 300_000 }, () =>
  inWorld({}, async (world) => {
    const { page } = await world.person('Awa Ngo');
    await page.setViewportSize({ width: 360, height: 640 });
    await openWallet(page);
    await page.getByRole('button', { name: 'Ruzu Food', exact: true }).scrollIntoViewIfNeeded();
    await shot(page, 's1');
    await page.getByRole('button', { name: 'Ruzu Food', exact: true }).click();
    // The locator looks the iframe up again at each use, so it still works after returnTo has
    // loaded another mini-app.
    const frame = page.frameLocator('iframe');
    await frame.getByRole('button', { name: 'More Poulet DG' }).click();
    await frame.getByRole('button', { name: 'More Ndolé + plantains' }).click();
    await shot(page, 's2');
    // The address is still empty, so this first try brings up a message with OK, which s3 shows.
    await frame.getByRole('button', { name: /^Order and pay/ }).click();
    await shot(page, 's3');
    await frame.getByRole('button', { name: 'OK' }).click();
    await frame.getByLabel('Deliver to').fill('Akwa');
    await frame.getByRole('button', { name: /^Order and pay/ }).click();
    await page.getByRole('button', { name: 'Pay 6,500 FCFA' }).waitFor();
    await page.waitForTimeout(500);
    await shot(page, 's4');
    await page.getByRole('button', { name: 'Pay 6,500 FCFA' }).click();
    await page.getByRole('button', { name: 'Done' }).click();
    await frame.getByText(/Order paid/).waitFor();
    await page.waitForTimeout(500);
    await shot(page, 's5');
    await returnTo(page, '/app/nothing');
    await page.getByText("This mini-app isn't available.").waitFor();
    await shot(page, 's6');
    await page.setViewportSize({ width: 390, height: 844 });
    await returnTo(page, '/app/food');
    await frame.getByRole('button', { name: 'More Jus de foléré' }).click();
    // This runs inside the iframe, so the mini-app scrolls and not the page around it; the browser
    // cuts 9999 down to the real end.
    await frame.locator('body').evaluate(() => scrollTo(0, 9999));
    await shot(page, 's7');
    await page.emulateMedia({ colorScheme: 'dark' });
    await page.setViewportSize({ width: 1440, height: 900 });
    await returnTo(page, '/app/food');
    await frame.getByRole('button', { name: 'More Poulet DG' }).click();
    await shot(page, 's8');
  }),
);
