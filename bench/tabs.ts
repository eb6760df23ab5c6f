/*
 * Measures, on a slowed-down phone, the time from a tap on a tab to the frame that shows the tab's
 * text. Each run opens the app anew, lets it come to rest and then visits the tabs in a fixed
 * order, so a later tab may profit from code that an earlier one loaded. The tap time is recorded
 * in the page by `watchTaps`, and an observer there supplies the end time. The median of the runs
 * becomes one row per tab.
 */
import { chatsTab } from '../e2e/steps.ts';
import { inPackedWorld, prepareTap, SLOWER, watchTaps } from './app.ts';
import { median, type Row } from './rows.ts';

/** A text that appears on each tab as soon as the tab is usable. */
const TABS = { Calls: 'Create call link', Discover: 'Explore', Wallet: 'Send money', Me: 'Account' };
const RUNS = 7;

/** How long the first tap on each tab takes after a start of the app. */
export const benchTabs = () =>
  inPackedWorld(async (world): Promise<Row[]> => {
    const phone = await world.person('Awa');
    const times = new Map<string, number[]>(Object.keys(TABS).map((name) => [name, []]));
    for (let run = 0; run < RUNS; run++) {
      // A new page is needed for each run, because a tab opens for the first time just once per
      // start.
      await phone.page.close();
      await phone.openApp();
      const { page } = phone;
      await chatsTab(page).waitFor();
      await page.waitForLoadState('networkidle');
      await page.waitForTimeout(3000);
      await watchTaps(page);
      await phone.slowDown(SLOWER);
      for (const [name, text] of Object.entries(TABS)) {
        const tap = await prepareTap(page.getByRole('tab', { name: new RegExp(`^${name}`) }));
        // The observer must be in place before the tap, or it could miss a fast change.
        const shown = await page.evaluateHandle((text) => {
          const root = document.getElementById('root')!;
          const drawn = new Promise<number>((resolve) => {
            const observer = new MutationObserver(() => {
              if (!root.textContent!.includes(text)) return;
              observer.disconnect();
              const now = () => resolve(performance.timeOrigin + performance.now());
              // The task runs after the animation frame callback, so the time includes the work of
              // drawing the frame and not just the change of the DOM.
              requestAnimationFrame(() => scheduler.postTask(now, { priority: 'user-blocking' }));
            });
            observer.observe(root, { childList: true, subtree: true, characterData: true });
          });
          // The promise is wrapped in an object because Playwright would wait for a bare promise
          // here, and the tap that resolves it comes later.
          return { drawn };
        }, text);
        await tap();
        const at = await shown.evaluate(({ drawn }) => drawn);
        // Both times come from the page's clock, so the delay between the test and the browser
        // does not count.
        times.get(name)!.push(at - (await page.evaluate(() => (window as unknown as { tappedAt: number }).tappedAt)));
        await page.waitForTimeout(1000);
      }
      // The next start and its loading run at full speed again.
      await phone.slowDown(1);
    }
    return [...times].map(([name, all]) => ({
      name: `first opening of the tab ${name}`,
      value: median(all),
      unit: 'ms',
    }));
  });
