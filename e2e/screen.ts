/** Finds and uses elements by their accessible names, as a screen reader user would. */
import assert from 'node:assert/strict';
import type { Page } from 'playwright-core';

/** A page, or an element or frame in it. */
type Place = Pick<Page, 'getByRole' | 'getByText'>;

export const button = (place: Place, name: string | RegExp) => place.getByRole('button', { name, exact: true });
export const press = (place: Place, name: string | RegExp) => button(place, name).click();
export const field = (place: Place, name: string | RegExp) => place.getByRole('textbox', { name, exact: true });
export const fill = (place: Place, name: string | RegExp, text: string) => field(place, name).fill(text);
/** Waits until the text appears. */
export const waitForText = (place: Place, text: string | RegExp) =>
  place.getByText(text, { exact: true }).first().waitFor();
/** Presses a button in the open alert. */
export const answer = (page: Page, name: string) => press(page.getByRole('alert'), name);

/** For what takes time to find out. `page.waitForFunction` doesn't wait if its function is asynchronous. */
export async function until(what: string, holds: () => Promise<unknown>): Promise<void> {
  const end = Date.now() + Number(process.env.PATIENCE ?? 30_000);
  while (!(await holds())) {
    assert.ok(Date.now() < end, `This did not happen: ${what}`);
    await new Promise((resolve) => setTimeout(resolve, 100));
  }
}

/**
 * Opens a blank page on the app's origin, for scripts that run without the app. An invented address would not work: the
 * service worker answers it with the app.
 */
export const openBlankPage = (page: Page, origin: string) => page.goto(`${origin}/icon.png`);

/** The app accepts only links as typed addresses, so this navigates like the browser's history. */
export const goTo = (page: Page, address: string) =>
  page.evaluate((to) => {
    history.pushState({ id: 'earlier' }, '', to);
    dispatchEvent(new PopStateEvent('popstate', { state: history.state }));
  }, address);

/**
 * Waits until the service worker has cached the app, which then opens without a network. Until it is active, a page that
 * a test loads may never answer.
 */
export const untilCached = (page: Page): Promise<void> =>
  page.evaluate(async () => {
    const worker = (await navigator.serviceWorker.ready).active!;
    while (worker.state === 'activating') await new Promise((changed) => (worker.onstatechange = changed));
  });

/** Saves a screenshot to the folder in the environment variable PICTURES. Does nothing without it. */
export async function saveScreenshot(page: Page, name: string): Promise<void> {
  if (!process.env.PICTURES) return;
  // Waits for photos and animations.
  await page.waitForLoadState('networkidle').catch(() => {});
  await page.waitForTimeout(600);
  await page.screenshot({ path: `${process.env.PICTURES}/${name}.png` });
}
