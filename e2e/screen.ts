/** Finds and uses what is on the screen, by the names that a screen reader says. */
import type { Page } from 'playwright-core';

/** A page, or a part or frame of one. */
type Place = Pick<Page, 'getByRole' | 'getByText'>;

export const button = (place: Place, name: string | RegExp) => place.getByRole('button', { name, exact: true });
export const press = (place: Place, name: string | RegExp) => button(place, name).click();
export const field = (place: Place, name: string | RegExp) => place.getByRole('textbox', { name, exact: true });
export const fill = (place: Place, name: string | RegExp, text: string) => field(place, name).fill(text);
/** Waits until the text shows. */
export const said = (place: Place, text: string | RegExp) => place.getByText(text, { exact: true }).first().waitFor();
/** Presses a button of the alert that is open. */
export const answer = (page: Page, name: string) => press(page.getByRole('alert'), name);

/**
 * A page of the app's own address on which nothing runs, for scripts beside the app. A made-up page would not do: once the app's
 * service worker runs, it answers with the app instead.
 */
export const openQuietPage = (page: Page, origin: string) => page.goto(`${origin}/icon.png`);

/** Saves a screenshot into the folder that the variable PICTURES names. Without it nothing happens. */
export async function pictureOf(page: Page, name: string): Promise<void> {
  if (!process.env.PICTURES) return;
  // Lets photos load and animations end.
  await page.waitForLoadState('networkidle').catch(() => {});
  await page.waitForTimeout(600);
  await page.screenshot({ path: `${process.env.PICTURES}/${name}.png` });
}
