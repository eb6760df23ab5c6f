/*
 * Drives mini-apps through the real wallet, with two tests. The first orders, pays and shares in
 * the app's own mini-apps, then opens some of them again to see what was kept; the second plants a
 * partner's page and tries what it can reach. In both, the mini-app in the iframe asks, the sheet
 * in the outer page confirms, and the result goes back into the iframe. Steps therefore have to
 * name the right side: page for the sheet and Close, the frame for the rest. The printed lines
 * give the seconds since the process started, so a slow step shows as a gap.
 */
import assert from 'node:assert/strict';
import { join } from 'node:path';
import { test } from 'node:test';
import type { FrameLocator, Page } from 'playwright-core';
import { openDatabase } from '../backend/db/open.ts';
import { openWallet, returnTo } from './steps.ts';
import { inWorld, type World } from './world.ts';

/**
 * A search on the page doesn't look inside the iframe, so the first argument decides which side is
 * pressed. The name must match in full, unless it is a regular expression.
 */
const button = (page: Page | FrameLocator, name: string | RegExp) => page.getByRole('button', { name, exact: true });

/**
 * Waits for the mini-app's own heading, so that callers don't type into a frame that is still
 * loading. The result isn't tied to one iframe: it finds whichever is on the page when it is used.
 */
async function open(page: Page, name: string): Promise<FrameLocator> {
  await openWallet(page);
  await button(page, name).click();
  const app = page.frameLocator('iframe');
  await app.getByRole('heading', { name }).waitFor();
  return app;
}

/** Stands in for the system's window, which a test can't press. */
async function noteShared(page: Page): Promise<void> {
  // An init script runs before the page's own scripts in every new document, so a reload starts
  // with an empty list.
  await page.addInitScript(() => {
    const shared: string[] = [];
    Object.assign(window, { shared });
    // Resolves at once, as if the user had finished sharing; a share without text is noted as an
    // empty string.
    navigator.share = async (what) => void shared.push(what?.text ?? '');
  });
}

const close = (page: Page) => button(page, 'Close').click();

/**
 * Waits for the exact title before paying, so a sheet for another app or purpose can't be
 * confirmed by mistake. Amounts here have a comma, as in 1,500, while the mini-apps write 1 500.
 */
async function confirm(page: Page, amount: string, title: string): Promise<void> {
  const sheet = page.getByRole('dialog');
  await sheet.getByRole('heading', { name: title, exact: true }).waitFor();
  await button(page, `Pay ${amount} FCFA`).click();
  await button(page, 'Done').click();
}

test('each mini app of the app is used to its end, and keeps what it was told', { timeout: 240_000 }, () =>
  inWorld({}, async (world) => {
    const { page, errors } = await world.person('Awa Ngo', { before: noteShared });
    // Gives the last text shared from the outer page, or undefined if there was none since it
    // loaded.
    const shared = () => page.evaluate(() => (window as unknown as { shared: string[] }).shared.at(-1));

    let app = await open(page, 'Ruzu Taxi');
    await app.getByLabel('From').fill('Akwa');
console.log('T', (performance.now()/1000).toFixed(1), 43);
    // The destination is still empty, so this must bring up the question and not share anything.
    await button(app, 'Share my request').click();
console.log('T', (performance.now()/1000).toFixed(1), 45);
    await app.getByText('Where from and where to?').waitFor();
console.log('T', (performance.now()/1000).toFixed(1), 47);
    await button(app, 'OK').click();
console.log('T', (performance.now()/1000).toFixed(1), 49);
    // Labels otherwise match by part and without regard to case, so a bare To could find other
    // fields as well. The tag in the name must come out as plain text in the shared request.
    await app.getByLabel('To', { exact: true }).fill('Deïdo <b>');
console.log('T', (performance.now()/1000).toFixed(1), 51);
    // The letter is dropped and the digits grouped: 1500 F is shared as 1 500 FCFA.
    await app.getByLabel(/^I offer/).fill('1500 F');
console.log('T', (performance.now()/1000).toFixed(1), 53);
    await app.getByRole('radio', { name: 'Moto' }).click();
console.log('T', (performance.now()/1000).toFixed(1), 55);
    await button(app, 'Share my request').click();
console.log('T', (performance.now()/1000).toFixed(1), 57);
    await app.getByLabel(/^Amount/).fill('1500');
console.log('T', (performance.now()/1000).toFixed(1), 59);
    await button(app, 'Pay the driver').click();
console.log('T', (performance.now()/1000).toFixed(1), 61);
    await confirm(page, '1,500', '🚕 Ruzu Taxi · Moto ride');
console.log('T', (performance.now()/1000).toFixed(1), 63);
    await app.getByText('✓ Paid 1 500 FCFA (test)').waitFor();
console.log('T', (performance.now()/1000).toFixed(1), 65);
    assert.equal(
      await shared(),
      '🚕 Moto wanted\nFrom: Akwa\nTo: Deïdo <b>\nI offer: 1 500 FCFA\n(sent with Ruzu Taxi)',
    );
    await close(page);
console.log('T', (performance.now()/1000).toFixed(1), 71);

    app = await open(page, 'Ruzu Food');
console.log('T', (performance.now()/1000).toFixed(1), 74);
    await button(app, 'More Poulet DG').click();
console.log('T', (performance.now()/1000).toFixed(1), 76);
    await button(app, 'More Poulet DG').click();
console.log('T', (performance.now()/1000).toFixed(1), 78);
    await button(app, 'More Jus de foléré').click();
console.log('T', (performance.now()/1000).toFixed(1), 80);
    await button(app, 'Less Jus de foléré').click();
console.log('T', (performance.now()/1000).toFixed(1), 82);
    // One more and two less: the count must stop at zero. At minus one, the two Poulet DG would
    // show as 1 item.
    await button(app, 'Less Jus de foléré').click();
console.log('T', (performance.now()/1000).toFixed(1), 84);
    await app.getByText('2 item(s)').waitFor();
console.log('T', (performance.now()/1000).toFixed(1), 86);
    await app.getByLabel('Deliver to').fill('Rue Joffre');
console.log('T', (performance.now()/1000).toFixed(1), 88);
    await button(app, 'Order and pay 8 000 FCFA').click();
console.log('T', (performance.now()/1000).toFixed(1), 90);
    await confirm(page, '8,000', '🍲 Ruzu Food · Ruzu Food order');
console.log('T', (performance.now()/1000).toFixed(1), 92);
    await app.getByText('✓ Order paid (test). The kitchen will call you.').waitFor();
console.log('T', (performance.now()/1000).toFixed(1), 94);
    // The count goes away with the paid order, which shows that the basket was emptied.
    await app.getByText(/item\(s\)/).waitFor({ state: 'detached' });
console.log('T', (performance.now()/1000).toFixed(1), 96);
    await close(page);
console.log('T', (performance.now()/1000).toFixed(1), 98);

    // One was called off, one is paid.
    app = await open(page, 'Events');
console.log('T', (performance.now()/1000).toFixed(1), 102);
    await app.getByText('No tickets yet.').waitFor();
console.log('T', (performance.now()/1000).toFixed(1), 104);
    await button(app, 'Buy a ticket').nth(0).click();
console.log('T', (performance.now()/1000).toFixed(1), 106);
    await button(page, 'Cancel').first().click();
console.log('T', (performance.now()/1000).toFixed(1), 108);
    await button(app, 'Buy a ticket').nth(1).click();
console.log('T', (performance.now()/1000).toFixed(1), 110);
    await confirm(page, '2,000', '🎟️ Events · Ticket: Football on the big screen (demo)');
console.log('T', (performance.now()/1000).toFixed(1), 112);
    // The locator fails if two tickets match, so it also proves that the cancelled purchase left
    // none.
    const ticket = app.getByText(/^Ticket RUZU-[0-9A-Z]{6} · TEST$/);
    await ticket.waitFor();
console.log('T', (performance.now()/1000).toFixed(1), 115);
    const bought = await ticket.innerText();

    // The app's own tontines have the tile; this one is still there for those who have its address.
    await returnTo(page, '/app/tontine');
console.log('T', (performance.now()/1000).toFixed(1), 120);
    app = page.frameLocator('iframe');
    await app.getByLabel('Name of the tontine').fill('Market women');
console.log('T', (performance.now()/1000).toFixed(1), 123);
    await app.getByLabel(/^Contribution/).fill('10 000');
console.log('T', (performance.now()/1000).toFixed(1), 125);
    // The blank line is skipped and the spaces are trimmed, leaving three members: 3 × 10 000
    // gives the pot of 30 000. Every plain object already has something called constructor, so a
    // careless lookup by name would take this member as paid.
    await app.getByLabel(/^Members/).fill('Ada\n\n constructor \nCleo');
console.log('T', (performance.now()/1000).toFixed(1), 127);
    await button(app, 'Create').click();
console.log('T', (performance.now()/1000).toFixed(1), 129);
    await button(app, 'constructor: Not yet').click();
console.log('T', (performance.now()/1000).toFixed(1), 131);
    await app.getByText('Pot: 10 000 FCFA / 30 000 FCFA').waitFor();
console.log('T', (performance.now()/1000).toFixed(1), 133);
    await button(app, 'Share the round in a chat').click();
console.log('T', (performance.now()/1000).toFixed(1), 135);
    await button(app, 'Pay my contribution (10 000 FCFA)').click();
console.log('T', (performance.now()/1000).toFixed(1), 137);
    await confirm(page, '10,000', '🤝 Tontine · Market women contribution');
console.log('T', (performance.now()/1000).toFixed(1), 139);
    await app.getByText('Paid (test)').waitFor();
console.log('T', (performance.now()/1000).toFixed(1), 141);
    await button(app, 'OK').click();
console.log('T', (performance.now()/1000).toFixed(1), 143);
    // The text was shared before the payment, so only the member ticked by hand has a check mark.
    assert.equal(await shared(), '🤝 Market women — round 1\nReceives: Ada\n⏳ Ada\n✅ constructor\n⏳ Cleo\n');
    await button(app, 'Next round').click();
console.log('T', (performance.now()/1000).toFixed(1), 146);
    await button(app, 'OK').click();
console.log('T', (performance.now()/1000).toFixed(1), 148);
    await app.getByText('Receives this round: constructor').waitFor();
console.log('T', (performance.now()/1000).toFixed(1), 150);

    await returnTo(page, '/app/tontine');
console.log('T', (performance.now()/1000).toFixed(1), 153);
    // After loading again the round is still 2, and the tick from round 1 is gone.
    await app.getByText('Round 2 · 10 000 FCFA each').waitFor();
console.log('T', (performance.now()/1000).toFixed(1), 155);
    await button(app, 'constructor: Not yet').waitFor();
console.log('T', (performance.now()/1000).toFixed(1), 157);
    await returnTo(page, '/wallet');
console.log('T', (performance.now()/1000).toFixed(1), 159);
    app = await open(page, 'Events');
console.log('T', (performance.now()/1000).toFixed(1), 161);
    // The same code after a fresh load means that the ticket was stored and not made up anew.
    assert.equal(await ticket.innerText(), bought);
    await close(page);
console.log('T', (performance.now()/1000).toFixed(1), 164);
    app = await open(page, 'Ruzu Taxi');
console.log('T', (performance.now()/1000).toFixed(1), 166);
    // An empty required field isn't valid, so this waits until the destination typed earlier is
    // back.
    await app
      .locator('input:valid')
      .and(app.getByLabel('To', { exact: true }))
      .waitFor();
    // Comes last so that it covers the errors of all the steps above.
    assert.deepEqual(errors, []);
  }),
);

const PARTNER = 'https://partner.example';
/** No worse than none, but the phones find the backend again after it was down. */
const CALM = { delay: 0, losesOneOf: Number.POSITIVE_INFINITY, breaksEvery: 3_600_000 };

/**
 * The backend is down while this process has the database folder open, and the database is closed
 * before the restart, so the two never hold it together.
 */
async function addPartner(world: World): Promise<void> {
  await world.stopBackend();
  const database = await openDatabase({ folder: join(world.data, 'db') });
  await database.asOwner(
    `insert into public.mini_apps (slug, name, url, icon, approved) values ('partner', 'Partner', '${PARTNER}/', '🧩', true)`,
  );
  await database.close();
  await world.restart();
}

/** Runs inside a partner's page: sends messages and gathers the answers. */
const SCRIPT = `<script>
  const answers = [];
  addEventListener('message', ({ data }) => answers.push(data));
  const call = (id, method, params) => parent.postMessage(JSON.stringify({ id, method, params }), '*');
</script>`;
/**
 * These two exist only in the partner's page. The declarations let the functions passed to
 * evaluate use them by name and produce no code.
 */
declare const answers: { id: number; result: unknown }[];
declare function call(id: number, method: string, params?: object): void;

test(
  "a partner's page reaches six methods, its own values, and money only through the sheet",
  { timeout: 240_000 },
  () =>
    inWorld({ weather: CALM }, async (world) => {
      // Done before anyone joins, so that no phone is connected while the backend is down.
      await addPartner(world);
console.log('T', (performance.now()/1000).toFixed(1), 204);
      const { page, context } = await world.person('Awa Ngo', { before: noteShared });
      // Both addresses serve the same page, so a difference in the answers can only come from
      // where the page is.
      for (const host of [PARTNER, 'https://elsewhere.example']) {
        await context.route(`${host}/**`, (route) =>
          route.fulfill({ contentType: 'text/html', body: `${SCRIPT}Hello` }),
        );
      }
      // Gives another mini-app something to keep, which the partner's page then asks for.
      const taxi = await open(page, 'Ruzu Taxi');
      await taxi.getByLabel('From').fill('Akwa');
console.log('T', (performance.now()/1000).toFixed(1), 213);
      await taxi.getByLabel('To', { exact: true }).fill('Deïdo');
console.log('T', (performance.now()/1000).toFixed(1), 215);
      await button(taxi, 'Share my request').click();
console.log('T', (performance.now()/1000).toFixed(1), 217);
      await close(page);
console.log('T', (performance.now()/1000).toFixed(1), 219);

      await openWallet(page);
console.log('T', (performance.now()/1000).toFixed(1), 222);
      await button(page, 'Partner').click();
console.log('T', (performance.now()/1000).toFixed(1), 224);
      await page.frameLocator('iframe').getByText('Hello').waitFor();
console.log('T', (performance.now()/1000).toFixed(1), 226);
      // The main frame comes first in the list and the iframe last, once it has loaded. This
      // object stays the same when the iframe moves to another address.
      const frame = page.frames().at(-1)!;
      /** Every answer to these messages, once one with this id has come. */
      const answersUntil = async (last: number) => {
        await frame.waitForFunction((last) => answers.some(({ id }) => id === last), last);
        return frame.evaluate(() => answers.splice(0).map(({ id, result }) => [id, result]));
      };

      // A try counts as reached unless it throws or gives null. A blocked window.open returns null
      // by itself; a blocked confirm returns false, which is turned into null.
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
        // Another app's key, a path to it, a bare name and a key that isn't text: each must give
        // null, so they can share one id.
        for (const key of ['taxi.last', '../taxi.last', 'last', { toString: 1 }]) call(1, 'storageGet', { key });
        call(2, 'constructor');
        call(3, 'pay', { amount: 49 });
        call(4, 'pay', { amount: 700, description: 'A game' });
        // Sent while the sheet for 700 is still open, so it is cancelled at once and doesn't wait
        // its turn.
        call(5, 'pay', { amount: 900, description: 'Another game' });
        call(6, 'user');
      });
      const cancelled = { status: 'cancelled' };
      // Sorted, because answers may come in any order. Number 4 is absent since its sheet still
      // waits for the user; had 49 opened a sheet, 3 would be absent too.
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
console.log('T', (performance.now()/1000).toFixed(1), 278);
      await button(page, 'Cancel').first().click();
console.log('T', (performance.now()/1000).toFixed(1), 280);
      assert.deepEqual(await answersUntil(4), [[4, cancelled]]);

      // An amount sent as text is accepted, and without a description the title is just the app's
      // icon and name.
      await frame.evaluate(() => call(7, 'pay', { amount: '1500' }));
console.log('T', (performance.now()/1000).toFixed(1), 284);
      await confirm(page, '1,500', '🧩 Partner');
console.log('T', (performance.now()/1000).toFixed(1), 286);
      // An unknown method serves as an end mark: once its null has come, the payment's answer must
      // be there as well.
      await frame.evaluate(() => call(8, 'none'));
console.log('T', (performance.now()/1000).toFixed(1), 288);
      const [[id, paid], ...others] = (await answersUntil(8)) as [[number, { paymentId: string }], ...unknown[]];
      // Spreading paid first lets its other fields pass as they are, while status and test must
      // have exactly these values.
      assert.deepEqual([id, paid, others], [7, { ...paid, status: 'completed', test: true }, [[8, null]]]);
      assert.match(paid.paymentId, /^[\da-f-]{36}$/);

      // Whoever takes the page's place is not the partner.
      await frame.evaluate(() => void location.assign('https://elsewhere.example/'));
console.log('T', (performance.now()/1000).toFixed(1), 295);
      await frame.waitForURL('https://elsewhere.example/');
console.log('T', (performance.now()/1000).toFixed(1), 297);
      await frame.evaluate(() => {
        call(9, 'user');
        call(10, 'pay', { amount: 700 });
        call(11, 'close');
      });
      assert.deepEqual(await frame.evaluate(() => answers), []);
      // The partner's page loads afresh with an empty list and is answered again, so the silence
      // was about the address and not a lasting block.
      await frame.evaluate((home) => void location.assign(home), `${PARTNER}/`);
console.log('T', (performance.now()/1000).toFixed(1), 305);
      await frame.waitForURL(`${PARTNER}/`);
console.log('T', (performance.now()/1000).toFixed(1), 307);
      await frame.evaluate(() => call(12, 'user'));
console.log('T', (performance.now()/1000).toFixed(1), 309);
      assert.deepEqual(await answersUntil(12), [[12, { firstName: 'Awa' }]]);
      // No sheet is left from the payment asked for by message 10, and Close can still be pressed,
      // so message 11 didn't close the app.
      assert.equal(await page.getByRole('dialog').count(), 0);
      await close(page);
console.log('T', (performance.now()/1000).toFixed(1), 313);
      await page.getByRole('tab', { name: 'Wallet' }).waitFor();
console.log('T', (performance.now()/1000).toFixed(1), 315);
    }),
);
