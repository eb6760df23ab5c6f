import assert from 'node:assert/strict';
import { join } from 'node:path';
import { test } from 'node:test';
import type { FrameLocator, Page } from 'playwright-core';
import { openDatabase } from '../backend/db/open.ts';
import { NO_FAULTS } from './badNetwork.ts';
import { button } from './screen.ts';
import { openWallet, returnTo } from './steps.ts';
import { inWorld, type World } from './world.ts';

async function open(page: Page, name: string): Promise<FrameLocator> {
  await openWallet(page);
  await button(page, name).click();
  const app = page.frameLocator('iframe');
  await app.getByRole('heading', { name }).waitFor();
  return app;
}

/** Replaces the system's share dialog, which tests can't control, and records the shared texts. */
async function noteShared(page: Page): Promise<void> {
  await page.addInitScript(() => {
    const shared: string[] = [];
    Object.assign(window, { shared });
    navigator.share = async (what) => void shared.push(what?.text ?? '');
  });
}

const close = (page: Page) => button(page, 'Close').click();

async function confirm(page: Page, amount: string, title: string): Promise<void> {
  const sheet = page.getByRole('dialog');
  await sheet.getByRole('heading', { name: title, exact: true }).waitFor();
  await button(page, `Pay ${amount} FCFA`).click();
  await button(page, 'Done').click();
}

test('each built-in mini app works from start to end and keeps its data', { timeout: 240_000 }, () =>
  inWorld({}, async (world) => {
    const { page, errors } = await world.person('Awa Ngo', { before: noteShared });
    const isShared = (text: string) =>
      page.waitForFunction((text) => (window as unknown as { shared: string[] }).shared.at(-1) === text, text);

    let app = await open(page, 'Ruzu Taxi');
    await app.getByLabel('From').fill('Akwa');
    await button(app, 'Share my request').click();
    await app.getByText('Where from and where to?').waitFor();
    await button(app, 'OK').click();
    await app.getByLabel('To', { exact: true }).fill('Deïdo <b>');
    await app.getByLabel(/^I offer/).fill('1500 F');
    await app.getByRole('radio', { name: 'Moto' }).click();
    await button(app, 'Share my request').click();
    await app.getByLabel(/^Amount/).fill('2 000 000');
    await button(app, 'Pay the driver').click();
    await app.getByText('At most 1 000 000 FCFA').waitFor();
    await button(app, 'OK').click();
    // Typed on an Arabic keyboard.
    await app.getByLabel(/^Amount/).fill('١٥٠٠');
    await button(app, 'Pay the driver').click();
    await confirm(page, '1,500', '🚕 Ruzu Taxi · Moto ride');
    await app.getByText('✓ Paid 1 500 FCFA (test)').waitFor();
    await isShared('🚕 Moto wanted\nFrom: Akwa\nTo: Deïdo <b>\nI offer: 1 500 FCFA\n(sent with Ruzu Taxi)');
    await close(page);

    app = await open(page, 'Ruzu Food');
    await button(app, 'More Poulet DG').click();
    await button(app, 'More Poulet DG').click();
    await button(app, 'More Jus de foléré').click();
    await button(app, 'Less Jus de foléré').click();
    await button(app, 'Less Jus de foléré').click();
    await app.getByText('2 item(s)').waitFor();
    await app.getByLabel('Deliver to').fill('Rue Joffre');
    await button(app, 'Order and pay 8 000 FCFA').click();
    await confirm(page, '8,000', '🍲 Ruzu Food · Ruzu Food order');
    await app.getByText('✓ Order paid (test). The kitchen will call you.').waitFor();
    await app.getByText(/item\(s\)/).waitFor({ state: 'detached' });
    await close(page);

    // The first purchase is cancelled, the second one is paid.
    app = await open(page, 'Events');
    await app.getByText('No tickets yet.').waitFor();
    await button(app, 'Buy a ticket').nth(0).click();
    await button(page, 'Cancel').first().click();
    await button(app, 'Buy a ticket').nth(1).click();
    await confirm(page, '2,000', '🎟️ Events · Ticket: Football on the big screen (demo)');
    const ticket = app.getByText(/^Ticket RUZU-[0-9A-Z]{6} · TEST$/);
    await ticket.waitFor();
    const bought = await ticket.innerText();

    // The tile now opens the app's own tontines. This page is still reachable by its address.
    await returnTo(page, '/app/tontine');
    app = page.frameLocator('iframe');
    await app.getByLabel('Name of the tontine').fill('Market women');
    await app.getByLabel(/^Contribution/).fill('10 000');
    await app.getByLabel(/^Members/).fill('Ada\n\n constructor \nCleo');
    await button(app, 'Create').click();
    await button(app, 'constructor: Not yet').click();
    await app.getByText('Pot: 10 000 FCFA / 30 000 FCFA').waitFor();
    await button(app, 'Share the round in a chat').click();
    await isShared('🤝 Market women — round 1\nReceives: Ada\n⏳ Ada\n✅ constructor\n⏳ Cleo\n');
    await button(app, 'Next round').click();
    await button(app, 'OK').click();
    await app.getByText('Receives this round: constructor').waitFor();

    await returnTo(page, '/app/tontine');
    await app.getByText('Round 2 · 10 000 FCFA each').waitFor();
    await button(app, 'constructor: Not yet').waitFor();
    await close(page);
    app = await open(page, 'Events');
    assert.equal(await ticket.innerText(), bought);
    await close(page);
    await open(page, 'Ruzu Taxi');
    await page
      .frames()
      .at(-1)!
      .waitForFunction(() => [...document.querySelectorAll('input')].some(({ value }) => value === 'Deïdo <b>'));
    assert.deepEqual(errors, []);
  }),
);

const PARTNER = 'https://partner.example';

async function addPartner(world: World): Promise<void> {
  await world.stopBackend();
  const database = await openDatabase({ folder: join(world.data, 'db') });
  await database.asOwner(
    `insert into public.mini_apps (slug, name, url, icon, approved) values ('partner', 'Partner', '${PARTNER}/', '🧩', true)`,
  );
  await database.close();
  await world.restart();
}

/** Runs in a partner's page: sends messages and collects the responses. */
const SCRIPT = `<script>
  const answers = [];
  addEventListener('message', ({ data }) => answers.push(data));
  const call = (id, method, params) => parent.postMessage(JSON.stringify({ id, method, params }), '*');
</script>`;
declare const answers: { id: number; result: unknown }[];
declare function call(id: number, method: string, params?: object): void;

test(
  "a partner's page can use only the six methods and its own storage, and gets money only through the payment sheet",
  { timeout: 240_000 },
  () =>
    // The proxy keeps the backend's address stable across restarts.
    inWorld({ network: NO_FAULTS }, async (world) => {
      await addPartner(world);
      const { page, context } = await world.person('Awa Ngo', { before: noteShared });
      for (const host of [PARTNER, 'https://elsewhere.example']) {
        await context.route(`${host}/**`, (route) =>
          route.fulfill({ contentType: 'text/html', body: `${SCRIPT}Hello` }),
        );
      }
      const taxi = await open(page, 'Ruzu Taxi');
      await taxi.getByLabel('From').fill('Akwa');
      await taxi.getByLabel('To', { exact: true }).fill('Deïdo');
      await button(taxi, 'Share my request').click();
      await close(page);

      await openWallet(page);
      await button(page, 'Partner').click();
      await page.frameLocator('iframe').getByText('Hello').waitFor();
      const frame = page.frames().at(-1)!;
      /** All responses up to the one with this ID. */
      const answersUntil = async (last: number) => {
        await frame.waitForFunction((last) => answers.some(({ id }) => id === last), last);
        return frame.evaluate(() => answers.splice(0).map(({ id, result }) => [id, result]));
      };

      const reached = await frame.evaluate(() => {
        const tries: Record<string, () => unknown> = {
          document: () => parent.document.title,
          storage: () => parent.localStorage.length,
          address: () => {
            top!.location.href = 'https://elsewhere.example/';
            return 'moved';
          },
          window: () => window.open('https://elsewhere.example/'),
          question: () => window.confirm('Your PIN?') || null,
        };
        return Object.entries(tries).flatMap(([name, reach]) => {
          try {
            return reach() === null ? [] : [name];
          } catch {
            return [];
          }
        });
      });
      assert.deepEqual(reached, []);

      await frame.evaluate(() => {
        for (const key of ['taxi.last', '../taxi.last', 'last', { toString: 1 }]) call(1, 'storageGet', { key });
        call(2, 'constructor');
        call(3, 'pay', { amount: 49 });
        call(4, 'pay', { amount: 700, description: 'A game' });
        call(5, 'pay', { amount: 900, description: 'Another game' });
        call(6, 'user');
      });
      const cancelled = { status: 'cancelled' };
      assert.deepEqual(
        (await answersUntil(6)).sort(([a], [b]) => Number(a) - Number(b)),
        [
          [1, null],
          [1, null],
          [1, null],
          [1, null],
          [2, null],
          [3, cancelled],
          [5, cancelled],
          [6, { firstName: 'Awa' }],
        ],
      );
      await page.getByRole('heading', { name: '🧩 Partner · A game', exact: true }).waitFor();
      await button(page, 'Cancel').first().click();
      assert.deepEqual(await answersUntil(4), [[4, cancelled]]);

      await frame.evaluate(() => call(7, 'pay', { amount: '1500' }));
      await confirm(page, '1,500', '🧩 Partner');
      await frame.evaluate(() => call(8, 'none'));
      const [[id, paid], ...others] = (await answersUntil(8)) as [[number, { paymentId: string }], ...unknown[]];
      assert.deepEqual([id, paid, others], [7, { ...paid, status: 'completed', test: true }, [[8, null]]]);
      assert.match(paid.paymentId, /^[\da-f-]{36}$/);

      // The receipt closes by itself.
      await page.getByRole('dialog').waitFor({ state: 'detached' });

      // A page that replaced the partner's page must get no responses.
      await frame.evaluate(() => void location.assign('https://elsewhere.example/'));
      await frame.waitForURL('https://elsewhere.example/');
      await frame.evaluate(() => {
        call(9, 'user');
        call(10, 'pay', { amount: 700 });
        call(11, 'close');
      });
      assert.deepEqual(await frame.evaluate(() => answers), []);
      await frame.evaluate((home) => void location.assign(home), `${PARTNER}/`);
      await frame.waitForURL(`${PARTNER}/`);
      await frame.evaluate(() => call(12, 'user'));
      assert.deepEqual(await answersUntil(12), [[12, { firstName: 'Awa' }]]);
      assert.equal(await page.getByRole('dialog').count(), 0);
      await close(page);
      await page.getByRole('tab', { name: 'Wallet' }).waitFor();
    }),
);
