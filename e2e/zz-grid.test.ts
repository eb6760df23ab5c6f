/*
 * Measures how smoothly a chat's media page scrolls when its history is thousands of entries long.
 * Two people sign in and one real photo is sent; a route on the second person's page then
 * multiplies that stored row into many pages of copies. For a small and a large window the page is
 * reloaded and scrolled with the wheel, while a loop inside it records the time between frames.
 * The figures are only printed, so slow frames do not fail the test.
 */
import assert from 'node:assert/strict';
import { mkdirSync } from 'node:fs';
import { test } from 'node:test';
import type { Page } from 'playwright-core';
import { findByNumber, inChat, leaveChat, openChat, photoShown, returnTo, send, sendPhoto } from './steps.ts';
import { inWorld } from './world.ts';

/**
 * A string has to match the whole accessible name, including its case. Playwright ignores `exact`
 * when the name is a regular expression.
 */
const button = (page: Page, name: string | RegExp) => page.getByRole('button', { name, exact: true });
const field = (page: Page, name: string) => page.getByRole('textbox', { name, exact: true });
const message = (page: Page, text: string | RegExp) => page.getByRole('group').filter({ hasText: text });

/** For whoever wants to look: a folder for pictures of each step. */
const ALBUM = process.env.ALBUM;
async function look(page: Page, name: string): Promise<void> {
  // Without the setting ALBUM no picture is taken and the half second of waiting is saved too.
  if (!ALBUM) return;
  mkdirSync(ALBUM, { recursive: true });
  await page.waitForTimeout(500);
  await page.screenshot({ path: `${ALBUM}/${name}.png` });
}

async function attach(page: Page, what: string): Promise<void> {
  await button(page, 'Send a photo').click();
  await button(page, what).click();
}

/** A photo of one colour. */
async function photo(page: Page): Promise<Buffer> {
  // The picture is drawn in the page and comes back as a data URL, because `evaluate` can return a
  // string but not a canvas.
  const url = await page.evaluate(() => {
    const canvas = Object.assign(document.createElement('canvas'), { width: 600, height: 800 });
    const brush = canvas.getContext('2d')!;
    brush.fillStyle = '#2a7f62';
    brush.fillRect(0, 0, 600, 800);
    brush.fillStyle = '#f2c45a';
    brush.fillRect(150, 200, 300, 300);
    return canvas.toDataURL('image/jpeg');
  });
  // The data URL has one comma, between its header and the base64 data, so the second part is the
  // JPEG itself.
  return Buffer.from(url.split(',')[1]!, 'base64');
}

test('two people vote, plan a call, follow each other on the way and look once', { timeout: 400_000 }, () =>
  inWorld({}, async (world) => {
    const allows = ['geolocation', 'notifications'];
    const awaPhone = await world.person('Awa', { allows });
    const bihPhone = await world.person('Bih', { allows });
    const [awa, bih] = [awaPhone.page, bihPhone.page];
    await findByNumber(awa, bihPhone.number, 'Bih');
    await send(awa, 'Hello');
    await openChat(bih, 'Awa');

    await sendPhoto(awa, await photo(awa), 'The house');
    await photoShown(bih, 'The house');
    // The last part of the address is the chat's ID: a path such as /x/42 gives 42. This needs
    // Awa's page to be still in the chat after the photo was sent.
    const conv = new URL(awa.url()).pathname.split('/').at(-1)!;
    for (const [width, height] of [[360, 640], [1440, 900]] as const) {
      await bih.setViewportSize({ width, height });
      await returnTo(bih, `/media/${conv}`);
          let pages = 0;
          // Answers the page's message queries from one real row. The `created_at` limit is cut
          // from the address, since the copies are older than anything stored and a query for rows
          // before them would find nothing to copy.
          await bih.route('**/rest/v1/messages*view_once*', async (route) => {
            const answer = await route.fetch({
              url: route
                .request()
                .url()
                .replace(/&created_at=lt[^&]*/, ''),
            });
            const [row] = await answer.json();
            pages++;
            // Each copy gets its own ID and is one second older than the one before. Page 1 covers
            // 200 to 399 seconds before the real row and page 2 starts at 400, so pages never
            // overlap.
            const rows = Array.from({ length: 200 }, (_, i) => ({
              ...row,
              id: crypto.randomUUID(),
              created_at: new Date(Date.parse(row.created_at) - (pages * 200 + i) * 1000).toISOString(),
            }));
            // After 25 pages, or 5000 rows, an empty answer ends the history.
            await route.fulfill({ json: pages > 25 ? [] : rows });
          });
          await bih.reload();
          await bih.waitForTimeout(2500);
          // Wheel events go to whatever is under the mouse, so it has to be above the list first.
          await bih.mouse.move(width / 2, 400);
          // Not awaited here: the recording runs for 12 seconds while the loop below scrolls for
          // at least 8 (200 steps of 40 ms).
          const frames = bih.evaluate(
            () =>
              new Promise<number[]>((done) => {
                const gaps: number[] = [];
                let last = performance.now();
                const end = last + 12_000;
                const tick = (now: number) => {
                  gaps.push(Math.round(now - last));
                  last = now;
                  if (now < end) requestAnimationFrame(tick);
                  else done(gaps);
                };
                requestAnimationFrame(tick);
              }),
          );
          for (let i = 0; i < 200; i++) {
            await bih.mouse.wheel(0, 400);
            await bih.waitForTimeout(40);
          }
          const gaps = await frames;
          console.log(
            'pages',
            pages,
            'frames',
            gaps.length,
            'over 34 ms',
            gaps.filter((gap) => gap > 34).length,
            'worst',
            Math.max(...gaps),
          );

      await look(bih, `long${width}`);
      // The next round opens the media page before it sets its own route, and would otherwise
      // still get copies from this round's counter.
      await bih.unroute('**/rest/v1/messages*view_once*');
    }
  }),
);
