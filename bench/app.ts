/** The app as people feel it: driven in a browser, against a backend of its own. */
import type { Page } from 'playwright-core';
import { bubble, chatLine, findByNumber, leaveChat, openChat, send, signUp } from '../e2e/steps.ts';
import { openWorld, type Phone, type World } from '../e2e/world.ts';
import { pageScript } from '../tests/pageScript.ts';
import { startMeter } from './meter.ts';
import type * as Script from './page.ts';
import { median, type Row, usual } from './rows.ts';

/** What the script gives to its page. */
declare const facilities: typeof Script;

const ms = (name: string, value: number): Row => ({ name, value, unit: 'ms' });

/** Since the page was asked for. */
const age = (page: Page) => page.evaluate(() => performance.now());

/** The files are packed after the backend's first start; before, more bytes go over the network. */
async function packed(url: string) {
  const script = /src="([^"]+\.js)"/.exec(await (await fetch(url)).text())![1]!;
  for (;;) {
    const { headers, body } = await fetch(new URL(script, url), { headers: { 'accept-encoding': 'br' } });
    await body?.cancel();
    if (headers.get('content-encoding') === 'br') return;
    await new Promise((resolve) => setTimeout(resolve, 200));
  }
}

async function inWorld(work: (world: World) => Promise<Row[]>): Promise<Row[]> {
  const world = await openWorld();
  try {
    await packed(world.url);
    return await work(world);
  } finally {
    await world.close();
  }
}

/** Lets the script's part run in a page of its own. */
export const benchInPage = (part: keyof typeof Script.parts) => () =>
  inWorld(async (world) => {
    const page = await world.bare(await pageScript('bench/page.ts'));
    return page.evaluate((name) => facilities.parts[name](), part);
  });

/** Somebody new on this phone has a chat with somebody who writes whatever the bench wants. */
async function meet(world: World, phone: Phone): Promise<{ writer: Page; conv: string }> {
  const writer = await world.bare(await pageScript('bench/page.ts'));
  const number = await writer.evaluate(() => facilities.writer.join());
  await signUp(phone.page, 'Awa');
  await findByNumber(phone.page, number.replace('+237', ''), 'Bench');
  await send(phone.page, 'Hello');
  return { writer, conv: phone.page.url().split('/').at(-1)! };
}

const write = (writer: Page, conv: string, text: string) =>
  writer.evaluate(([conv, text]) => facilities.writer.write(conv, [text]), [conv, text] as const);

export const benchOpening = () =>
  inWorld(async (world) => {
    const welcome = async (phone: Phone) => {
      await phone.page.getByRole('button', { name: 'Get started' }).waitFor();
      return age(phone.page);
    };
    const first = await usual(5, async () => {
      const phone = await world.phone();
      const time = await welcome(phone);
      await phone.context.close();
      return time;
    });

    const meter = await startMeter(world.url);
    const phone = await world.phone(meter.url);
    await welcome(phone);
    await phone.page.waitForLoadState('networkidle');
    const download = meter.kilobytes();
    const { writer, conv } = await meet(world, phone);
    await writer.evaluate((conv) => facilities.writer.makeGroups(conv, 29), conv);
    await leaveChat(phone.page);
    await chatLine(phone.page, 'Group 29').waitFor();

    const traffic: number[] = [];
    const cold = await usual(9, async () => {
      // What was shown is stored a moment later.
      await phone.page.waitForTimeout(700);
      await phone.page.close();
      meter.kilobytes();
      await phone.openApp();
      await chatLine(phone.page, 'Group 29').waitFor();
      const time = await age(phone.page);
      await phone.page.waitForLoadState('networkidle');
      traffic.push(meter.kilobytes());
      return time;
    });
    meter.close();
    return [
      ms('first visit, until the welcome screen', first),
      ms('cold start, until the list of 30 chats', cold),
      { name: 'network traffic of the first visit', value: download / 1000, unit: 'MB' },
      { name: 'network traffic of a later start', value: median(traffic) / 1000, unit: 'MB' },
    ];
  });

/** Stops the time from the next tap until a message with these words was drawn. */
const watchTap = (page: Page, text: string) =>
  page.evaluateHandle((text) => {
    const drawn = new Promise<number>((resolve) => {
      let tapped = 0;
      addEventListener('pointerdown', ({ timeStamp }) => (tapped = timeStamp), { capture: true, once: true });
      new MutationObserver((_, observer) => {
        if (!document.querySelector(`[role=group][aria-label*="${text}"]`)) return;
        observer.disconnect();
        requestAnimationFrame(() => setTimeout(() => resolve(performance.now() - tapped)));
      }).observe(document.body, { childList: true, subtree: true });
    });
    return { drawn };
  }, text);

/** Scrolls through the open chat as a long fling does; gives the part of the frames that were not drawn in time, in %. */
const fling = (page: Page) =>
  page.evaluate(async () => {
    const message = document.querySelector('[role=group]')!;
    let list = message.parentElement!;
    while (list.scrollHeight <= list.clientHeight || !/auto|scroll/.test(getComputedStyle(list).overflowY))
      list = list.parentElement!;
    const frame = () => new Promise<number>(requestAnimationFrame);
    let last = await frame();
    const began = last;
    let drawn = 0;
    while (last - began < 3000) {
      list.scrollBy(0, 40);
      last = await frame();
      drawn += 1;
    }
    return 100 * Math.max(0, 1 - drawn / ((last - began) / (1000 / 60)));
  });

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
  inWorld(async (world) => {
    const meter = await startMeter(world.url);
    const phone = await world.phone(meter.url);
    const { writer, conv } = await meet(world, phone);
    await leaveChat(phone.page);
    const fill = (count: number) =>
      writer.evaluate(([conv, count]) => facilities.writer.fill(conv, count), [conv, count] as const);
    const { page } = phone;
    await fill(LONG);
    const last = 'The last word';
    await write(writer, conv, last);
    await chatLine(page, 'Bench').getByText(last).waitFor();

    const opening = await usual(7, async () => {
      const drawn = await watchTap(page, last);
      await chatLine(page, 'Bench').click();
      const time = await drawn.evaluate(({ drawn }) => drawn);
      await page.waitForTimeout(500);
      await leaveChat(page);
      return time;
    });

    await openChat(page, 'Bench');
    let sent = 0;
    const tap = await usual(15, async () => {
      const text = `Sent ${++sent} by hand`;
      await page.getByRole('textbox', { name: 'Message' }).fill(text);
      const drawn = await watchTap(page, text);
      await page.getByRole('button', { name: 'Send', exact: true }).click();
      const time = await drawn.evaluate(({ drawn }) => drawn);
      await bubble(page, text, '(Sent|Delivered|Read)').waitFor();
      return time;
    });

    // The other one is a second phone that looks at the same chat.
    const other = await world.phone();
    await signUp(other.page, 'Bih');
    return [
      ms(`opening a chat of ${LONG} messages`, opening),
      ms('from the tap on Send to the bubble', tap),
    ];
  });
