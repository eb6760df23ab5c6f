/** What the app tells of by itself in a browser, and where that leads. */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { Page } from 'playwright-core';
import { bubble, chatLine, findByNumber, openChat, send, signOut, signUp } from './steps.ts';
import { inWorld } from './world.ts';

const shown = (page: Page) =>
  page.evaluate(async () => {
    const all = await (await navigator.serviceWorker.ready).getNotifications();
    return all.map(({ title, body }) => `${title}: ${body}`);
  });

async function expectShown(page: Page, expected: readonly string[]): Promise<void> {
  const until = Date.now() + 15_000;
  while (String(await shown(page)) !== String(expected) && Date.now() < until) await page.waitForTimeout(50);
  assert.deepEqual(await shown(page), expected);
}

test('notifications tell of every chat but the one on the screen, and lead there; an address from outside does not', () =>
  inWorld({}, async (world) => {
    const [awa, bih, cyr] = await Promise.all([world.phone(), world.phone(), world.phone()]);
    const { page } = awa;
    await awa.context.grantPermissions(['notifications']);
    const [number] = await Promise.all([signUp(page, 'Awa'), signUp(bih.page, 'Bih'), signUp(cyr.page, 'Cyr')]);
    await Promise.all([bih, cyr].map((other) => findByNumber(other.page, number, 'Awa')));
    await send(bih.page, 'Hello');
    await expectShown(page, ['Bih: Hello']);

    await openChat(page, 'Bih');
    await page.reload();
    await send(bih.page, 'On the screen');
    await bubble(page, 'On the screen').waitFor();
    await send(cyr.page, 'Elsewhere');
    await expectShown(page, ['Cyr: Elsewhere']);

    // Only a real tap may bring a window to the front; the rest of it can be tried.
    await awa.context
      .serviceWorkers()[0]!
      .evaluate('registration.getNotifications().then(([one]) => open(one)).catch(() => {})');
    await bubble(page, 'Elsewhere').waitFor();
    await send(bih.page, 'The chat that the page was loaded with');
    await expectShown(page, ['Bih: The chat that the page was loaded with']);

    // No link: whoever sends it would have the person let a strange computer in.
    await page.goto(`${world.url}/link-device?qr=theirs`);
    await chatLine(page, 'Bih').waitFor();
    await signOut(page);
    await expectShown(page, []);
    assert.deepEqual(awa.errors, []);
  }));
