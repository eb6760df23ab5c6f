import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { Page } from 'playwright-core';
import { pageScript } from '../tests/pageScript.ts';
import { bubble, openChat } from './steps.ts';
import { inWorld } from './world.ts';
import type * as Script from './writer.ts';

declare const facilities: typeof Script;

const COUNT = 400;
const textOf = (i: number) => `Number ${i}${' and so on'.repeat((i * i) % 11)}`;

/** Scrolls by `step` pixels per frame. Returns the messages that moved by a different distance. */
const scroll = (page: Page, step: number, frames: number) =>
  page.evaluate(
    async ([step, frames]) => {
      let list = document.querySelector('[role=group]')!.parentElement!;
      while (!/auto|scroll/.test(getComputedStyle(list).overflowY)) list = list.parentElement!;
      const jumped: (string | null)[] = [];
      for (let frame = 0; frame < frames; frame++) {
        const row = [...list.querySelectorAll('[role=group]')].find((one) => one.getBoundingClientRect().top > 300)!;
        const before = row.getBoundingClientRect().top + list.scrollTop;
        list.scrollBy(0, step);
        const expected = before - list.scrollTop;
        await new Promise((drawn) => requestAnimationFrame(() => setTimeout(drawn)));
        if (Math.abs(row.getBoundingClientRect().top - expected) > 1.5) jumped.push(row.ariaLabel);
      }
      return jumped;
    },
    [step, frames] as const,
  );

/** The first message below the middle of the screen, and its position. */
const placeIn = (page: Page) =>
  page.getByRole('group').evaluateAll((rows) => {
    const row = rows.find((one) => one.getBoundingClientRect().top > innerHeight / 2);
    return `${row?.ariaLabel} at ${Math.round(row?.getBoundingClientRect().top ?? 0)}`;
  });

test('a long chat keeps its scroll position while older and newer messages load', { timeout: 240_000 }, () =>
  inWorld({}, async (world) => {
    const script = await pageScript('e2e/writer.ts');
    const [awa, bih] = await Promise.all([world.bare(script), world.bare(script)]);
    const { id } = await awa.evaluate(() => facilities.signUp('Awa'));
    await bih.evaluate(() => facilities.signUp('Bih'));
    const conv = await bih.evaluate((id) => facilities.startChat(id), id);
    const write = (texts: string[]) =>
      bih.evaluate(([conv, texts]) => facilities.write(conv, texts), [conv, texts] as const);
    for (let from = 0; from < COUNT; from += 100) await write(Array.from({ length: 100 }, (_, i) => textOf(from + i)));

    const page = await awa.context().newPage();
    await page.goto(world.url);
    await openChat(page, 'Bih');
    const newest = bubble(page, textOf(COUNT - 1));
    await newest.waitFor();
    // Scroll up until the older pages have loaded.
    while (!(await bubble(page, textOf(COUNT / 2)).count())) assert.deepEqual(await scroll(page, -80, 10), []);
    await newest.waitFor({ state: 'detached' });

    const place = await placeIn(page);
    const told = (count: number) => page.getByLabel(new RegExp(`^${count} new message`)).waitFor({ state: 'attached' });
    await write(['One', 'Two']);
    await told(2);
    assert.equal(await placeIn(page), place);

    // The position also stays while another screen covers the chat.
    await page.getByRole('heading', { name: 'Bih', exact: true }).click();
    await page.getByRole('textbox', { name: 'Message', exact: true }).waitFor({ state: 'hidden' });
    await write(['Three', 'Four', 'Five']);
    await told(5);
    await page.goBack();
    await page.getByRole('textbox', { name: 'Message', exact: true }).waitFor();
    await scroll(page, 0, 2);
    assert.equal(await placeIn(page), place);

    assert.deepEqual(await scroll(page, 80, 100), []);
  }),
);
