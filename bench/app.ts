/** The app's speed as users experience it, measured in a browser against a separate backend. */
import type { Locator, Page } from 'playwright-core';
import { ARRIVED, bubble, chatLine, findByNumber, leaveChat, openChat, send, signUp } from '../e2e/steps.ts';
import { inWorld, type Phone, type World } from '../e2e/world.ts';
import { pageScript } from '../tests/pageScript.ts';
import { startMeter } from './meter.ts';
import type * as Script from './page.ts';
import { median, medianTime, type Row } from './rows.ts';

/** Exports of `page.ts`, which runs in the page. */
declare const facilities: typeof Script;

const ms = (name: string, value: number): Row => ({ name, value, unit: 'ms' });

interface Starting extends Window {
  /** When the browser shows the words, perhaps as they last looked. */
  seenAt: Promise<number>;
  /** When the app has rendered them. */
  drawnAt: Promise<number>;
}

/**
 * Runs before the app and records when `words` appear, in ms since navigation. Polling from outside would slow down the
 * page.
 */
function watchStart(words: string) {
  const attach = Element.prototype.attachShadow;
  // What the page shows before the app runs is closed to other scripts.
  Element.prototype.attachShadow = function (how) {
    return attach.call(this, { ...how, mode: 'open' });
  };
  const whenIn = (...places: (() => Node | null | undefined)[]) =>
    new Promise<number>((resolve) => {
      const observer = new MutationObserver(() => {
        if (!places.some((place) => place()?.textContent?.includes(words))) return;
        observer.disconnect();
        requestAnimationFrame(() =>
          scheduler.postTask(() => resolve(performance.now()), { priority: 'user-blocking' }),
        );
      });
      observer.observe(document, { childList: true, subtree: true, characterData: true });
    });
  const app = () => document.getElementById('root');
  const lastLook = () => document.getElementById('lastLook')?.shadowRoot;
  Object.assign(window, { seenAt: whenIn(lastLook, app), drawnAt: whenIn(app) });
}

const seenAt = (page: Page) => page.evaluate(() => (window as unknown as Starting).seenAt);
const drawnAt = (page: Page) => page.evaluate(() => (window as unknown as Starting).drawnAt);

/**
 * Waits until the backend has compressed its scripts, which happens after its first start. Until then more bytes are
 * sent.
 */
async function packed(url: string) {
  const page = await (await fetch(url)).text();
  for (const [script] of page.matchAll(/\/_expo[^"]+\.js/g)) {
    for (;;) {
      const { headers, body } = await fetch(new URL(script, url), { headers: { 'accept-encoding': 'br' } });
      await body?.cancel();
      // The backend doesn't compress tiny files.
      if (headers.get('content-encoding') === 'br' || Number(headers.get('content-length')) < 1400) break;
      await new Promise((resolve) => setTimeout(resolve, 200));
    }
  }
}

/** Added to each request in the measurement over a slow network. */
const SLOW_REQUEST_MS = 400;

/** CPU slowdown factor of a cheap phone compared with a developer's computer. */
export const SLOWER = 4;

export const inPackedWorld = (work: (world: World) => Promise<Row[]>) =>
  inWorld({}, async (world) => {
    await packed(world.url);
    return work(world);
  });

/** Runs one of the parts of `page.ts` in a blank page. */
export const benchInPage = (part: keyof typeof Script.parts) => () =>
  inPackedWorld(async (world) => {
    const page = await world.bare(await pageScript('bench/page.ts'));
    return page.evaluate((name) => facilities.parts[name](), part);
  });

/** Signs up a new user on this phone and opens a chat with a second user, whose page can send any messages. */
export async function meet(world: World, phone: Phone): Promise<{ writer: Page; conv: string }> {
  const writer = await world.bare(await pageScript('bench/page.ts'));
  const { phone: number } = await writer.evaluate(() => facilities.writer.signUp('Bench'));
  await signUp(phone.page, 'Awa');
  await findByNumber(phone.page, number.replace('+237', ''), 'Bench');
  await send(phone.page, 'Hello');
  await bubble(phone.page, 'Hello', ARRIVED).waitFor();
  return { writer, conv: phone.page.url().split('/').at(-1)! };
}

const write = (writer: Page, conv: string, text: string) =>
  writer.evaluate(([conv, text]) => facilities.writer.write(conv, [text]), [conv, text] as const);

/** Bytes downloaded before `time`, headers included. */
const downloadedBefore = (time: number) =>
  [...performance.getEntriesByType('navigation'), ...performance.getEntriesByType('resource')]
    .filter(({ startTime }) => startTime < time)
    .reduce((sum, entry) => sum + (entry as PerformanceResourceTiming).transferSize, 0);

export const benchOpening = () =>
  inPackedWorld(async (world) => {
    const needed: number[] = [];
    const first = await medianTime(9, async () => {
      const phone = await world.phone({ at: 'about:blank', slower: SLOWER });
      await phone.page.addInitScript(watchStart, 'Get started');
      await phone.page.goto(world.url);
      const time = await drawnAt(phone.page);
      needed.push(await phone.page.evaluate(downloadedBefore, time));
      await phone.context.close();
      return time;
    });

    const meter = await startMeter(world.url);
    const phone = await world.phone({ at: meter.url });
    await phone.page.getByRole('button', { name: 'Get started' }).waitFor();
    await phone.page.waitForLoadState('networkidle');
    const download = meter.kilobytes();
    const { writer, conv } = await meet(world, phone);
    await writer.evaluate((conv) => facilities.talk.makeGroups(conv, 29), conv);
    await leaveChat(phone.page);
    await chatLine(phone.page, 'Group 29').waitFor();

    const traffic: number[] = [];
    await phone.context.addInitScript(watchStart, 'Group 29');
    await phone.slowDown(SLOWER);
    const coldStart = async (network: string) => {
      const ready: number[] = [];
      const seen = await medianTime(15, async () => {
        await phone.page.waitForTimeout(1500);
        // The app stores what it shows once nothing changes on the screen, which takes longer over a slow network.
        await phone.page.waitForFunction(() => 'ruzuvavi.lastLook' in localStorage);
        await phone.page.close();
        meter.kilobytes();
        await phone.openApp();
        ready.push(await drawnAt(phone.page));
        await phone.page.waitForLoadState('networkidle');
        traffic.push(meter.kilobytes());
        return seenAt(phone.page);
      });
      return [
        ms(`cold start${network}, until the list of 30 chats`, seen),
        ms(`cold start${network}, until the app has rendered it`, median(ready)),
      ];
    };
    const cold = await coldStart('');
    meter.delay = SLOW_REQUEST_MS;
    cold.push(...(await coldStart(' over a slow network')));
    meter.close();
    return [
      ms('first visit, until the welcome screen', first),
      ...cold,
      { name: 'downloaded before the welcome screen', value: median(needed) / 1e6, unit: 'MB' },
      { name: 'network traffic of the first visit', value: download / 1000, unit: 'MB' },
      { name: 'network traffic of a later start', value: median(traffic) / 1000, unit: 'MB' },
    ];
  });

export interface Tapped extends Window {
  tappedAt: number;
}

/** Records the time of the last tap, on a clock that all pages share. */
export const watchTaps = (page: Page) =>
  page.evaluate(() => {
    const remember = ({ timeStamp }: Event) => {
      (window as unknown as Tapped).tappedAt = performance.timeOrigin + timeStamp;
    };
    addEventListener('pointerdown', remember, true);
  });

/** Starts waiting until a message with this text is rendered. `at` resolves to the time, on the same clock. */
const watchFor = (page: Page, text: string) =>
  page.evaluateHandle((text) => {
    const at = new Promise<number>((resolve) => {
      const look = () => {
        if (!document.querySelector(`[role=group][aria-label*="${text}"]`)) return;
        observer.disconnect();
        const now = () => resolve(performance.timeOrigin + performance.now());
        requestAnimationFrame(() => scheduler.postTask(now, { priority: 'user-blocking' }));
      };
      const observer = new MutationObserver(look);
      observer.observe(document.body, { childList: true, subtree: true, attributes: true });
    });
    return { at };
  }, text);

/** Prepares a tap on an element. A normal click runs checks first, which would count as the app's time. */
export async function prepareTap(target: Locator): Promise<() => Promise<void>> {
  await target.click({ trial: true });
  const { x, y, width, height } = (await target.boundingBox())!;
  await target.page().waitForTimeout(300);
  return () => target.page().mouse.click(x + width / 2, y + height / 2);
}

/** Time in ms from a tap on one phone until the text is rendered on another one, or on the same one. */
async function fromTap(tapped: Page, tap: () => Promise<void>, seen: Page, text: string): Promise<number> {
  const shown = await watchFor(seen, text);
  await tap();
  const at = await shown.evaluate(({ at }) => at);
  await shown.dispose();
  return at - (await tapped.evaluate(() => (window as unknown as Tapped).tappedAt));
}

/** Scrolls the list that contains `row` like a long fling. Returns the percentage of dropped frames. */
export const fling = (page: Page, row = '[role=group]', way: 'up' | 'down' = 'up') =>
  page.evaluate(
    async ([row, way]) => {
      let list = document.querySelector(row)!.parentElement!;
      while (!/auto|scroll/.test(getComputedStyle(list).overflowY)) list = list.parentElement!;
      const frame = () => new Promise<number>(requestAnimationFrame);
      const began = await frame();
      let last = began;
      let drawn = 0;
      while (last - began < 3000) {
        list.scrollBy(0, way === 'up' ? -40 : 40);
        last = await frame();
        drawn += 1;
      }
      if (!list.scrollTop) throw new Error('The list did not scroll');
      return 100 * Math.max(0, 1 - drawn / ((last - began) / (1000 / 60)));
    },
    [row, way] as const,
  );

/** Size of the JavaScript heap in MB after garbage collection. */
async function heap(page: Page): Promise<number> {
  const tools = await page.context().newCDPSession(page);
  await tools.send('HeapProfiler.collectGarbage');
  const { usedSize } = await tools.send('Runtime.getHeapUsage');
  await tools.detach();
  return usedSize / 1e6;
}

const LONG = 10_000;
const HOUR = 600;

export const benchChat = () =>
  inPackedWorld(async (world) => {
    const meter = await startMeter(world.url);
    const phone = await world.phone({ at: meter.url });
    const { writer, conv } = await meet(world, phone);
    // The app is closed, because no real user receives ten thousand messages within seconds while it is open.
    await phone.page.close();
    await writer.evaluate(([conv, count]) => facilities.talk.fill(conv, count), [conv, LONG] as const);
    const last = 'The last word';
    await write(writer, conv, last);
    await phone.openApp();
    const { page } = phone;
    await chatLine(page, 'Bench').getByText(last).waitFor();
    await watchTaps(page);

    await phone.slowDown(SLOWER);
    const opening = await medianTime(31, async () => {
      const time = await fromTap(page, await prepareTap(chatLine(page, 'Bench')), page, last);
      await page.waitForTimeout(500);
      await leaveChat(page);
      return time;
    });
    await openChat(page, 'Bench');
    const dropped: number[] = [];
    for (let run = 0; run < 5; run++) dropped.push(await fling(page));
    await phone.slowDown(1);
    await leaveChat(page);

    await openChat(page, 'Bench');
    // Excludes the requests for opening the chat.
    await page.waitForTimeout(1000);
    const before = await heap(page);
    meter.kilobytes();
    let received = 0;
    for (let i = 1; i <= HOUR; i++) {
      const text = `Number ${i} of this hour`;
      await write(writer, conv, text);
      if (i % 20) continue;
      await bubble(page, text).waitFor();
      if (i === 100) received = meter.kilobytes();
    }
    const after = await heap(page);
    await leaveChat(page);

    const other = await world.phone();
    const number = await signUp(other.page, 'Bih');
    await findByNumber(page, number, 'Bih');
    await send(page, 'Hello');
    await openChat(other.page, 'Awa');
    const typed = async (text: string) => {
      await page.getByRole('textbox', { name: 'Message' }).fill(text);
      return prepareTap(page.getByRole('button', { name: 'Send', exact: true }));
    };
    let sent = 0;
    const next = () => `Word ${++sent} by hand`;
    await Promise.all([phone.slowDown(SLOWER), other.slowDown(SLOWER)]);
    const tap = await medianTime(15, async () => {
      const text = next();
      const time = await fromTap(page, await typed(text), page, text);
      await bubble(other.page, text).waitFor();
      return time;
    });
    const across = await medianTime(15, async () => {
      const text = next();
      return fromTap(page, await typed(text), other.page, text);
    });
    await Promise.all([phone.slowDown(1), other.slowDown(1)]);
    await page.waitForLoadState('networkidle');
    meter.kilobytes();
    for (let i = 0; i < 100; i++) {
      const text = next();
      await send(page, text);
      await bubble(page, text, ARRIVED).waitFor();
    }
    await bubble(page, `Word ${sent} by hand`, 'Read').waitFor();
    const written = meter.kilobytes();
    meter.close();
    return [
      ms(`opening a chat of ${LONG} messages`, opening),
      ms('from the tap on Send to the bubble', tap),
      ms("from the tap on Send to the other one's screen", across),
      { name: 'frames dropped while scrolling', value: median(dropped), unit: '%' },
      { name: `memory after ${HOUR} messages, an hour of lively talk`, value: after, unit: 'MB' },
      { name: 'of it grown in that hour', value: after - before, unit: 'MB' },
      { name: 'network traffic of 100 messages received', value: received / 1000, unit: 'MB' },
      { name: 'network traffic of 100 messages sent', value: written / 1000, unit: 'MB' },
    ];
  });
