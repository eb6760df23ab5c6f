/**
 * A voice call between two browsers: time from answering to hearing each other, and data use per minute in each mode.
 */
import type { Page } from 'playwright-core';
import { findByNumber, returnTo } from '../e2e/steps.ts';
import { inWorld } from '../e2e/world.ts';
import { prepareTap, type Tapped, watchTaps } from './app.ts';
import { type Watching, watchCalls } from './calls.page.ts';
import { median, type Row } from './rows.ts';

const CALLS = 5;
const LISTEN_MS = 15_000;
const MODES = ['Maximum data saving', 'Balanced', 'High quality'];

const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true });
const forget = (page: Page) =>
  page.evaluate(() => {
    (window as unknown as Watching).heardAt = 0;
  });

async function heardAt(page: Page): Promise<number> {
  await page.waitForFunction(() => (window as unknown as Watching).heardAt);
  return page.evaluate(() => (window as unknown as Watching).heardAt);
}

export const benchCalls = () =>
  inWorld({}, async (world) => {
    const allows = ['microphone'];
    const phones = await Promise.all(['Awa', 'Bih'].map((name) => world.person(name, { allows })));
    const [caller, called] = phones.map(({ page }) => page) as [Page, Page];
    for (const { context, page } of phones) {
      await context.addInitScript(watchCalls);
      await page.reload();
    }
    await findByNumber(caller, phones[1]!.number, 'Bih');

    const chat = new URL(caller.url()).pathname;

    /** Time in ms from tapping "Answer" until each side hears the other. */
    async function call(): Promise<{ called: number; caller: number }> {
      await Promise.all([caller, called].map(forget));
      await button(caller, 'Voice call').click();
      await watchTaps(called);
      const answer = await prepareTap(button(called, 'Answer'));
      // People take a moment to answer. Meanwhile the connection to the room is set up.
      await called.waitForTimeout(2000);
      await answer();
      const [byCalled, byCaller] = await Promise.all([called, caller].map(heardAt));
      const tap = await called.evaluate(() => (window as unknown as Tapped).tappedAt);
      return { called: byCalled! - tap, caller: byCaller! - tap };
    }
    async function hangUp() {
      await button(caller, 'Hang up').click();
      await button(caller, 'Voice call').waitFor();
      await button(called, 'Hang up').waitFor({ state: 'detached' });
      await called.waitForTimeout(2000);
    }

    const times: Awaited<ReturnType<typeof call>>[] = [];
    for (let run = 0; run < CALLS; run++) {
      times.push(await call());
      await hangUp();
    }
    const rows: Row[] = [
      {
        name: 'from the tap on Answer until the caller is heard',
        value: median(times.map((one) => one.called)),
        unit: 'ms',
      },
      {
        name: 'from the tap on Answer until the called one is heard',
        value: median(times.map((one) => one.caller)),
        unit: 'ms',
      },
    ];

    for (const mode of MODES) {
      for (const page of [caller, called]) {
        await returnTo(page, '/settings/storage');
        await page.getByText(mode, { exact: true }).click();
        await page.waitForTimeout(1000);
      }
      // Only the caller has to be in the chat: an incoming call appears on every screen.
      await returnTo(caller, chat);
      await call();
      await caller.waitForTimeout(3000);
      const used = () => caller.evaluate(() => (window as unknown as Watching).mediaBytes());
      const before = await used();
      const began = performance.now();
      await caller.waitForTimeout(LISTEN_MS);
      const after = await used();
      const minutes = (performance.now() - began) / 60_000;
      for (const way of ['sent', 'received'] as const) {
        const value = (after[way] - before[way]) / 1000 / minutes;
        rows.push({ name: `${way} in a minute, ${mode}`, value, unit: 'kB' });
      }
      await hangUp();
    }
    return rows;
  });
