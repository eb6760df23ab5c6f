import assert from 'node:assert/strict';
import { readFileSync } from 'node:fs';
import { test } from 'node:test';
import type { Page } from 'playwright-core';
import { button, field, press } from './screen.ts';
import { bubble, findByNumber, pickPhoto, send, waitForPhoto } from './steps.ts';
import { inWorld } from './world.ts';

const WIDE = { width: 1440, height: 900 };
const NARROW = { width: 390, height: 844 };

const link = (page: Page, name: string | RegExp) => page.getByRole('link', { name, exact: true });

test('A wide window shows the navigation beside the chats, works with mouse and keyboard, and keeps drafts when resized', () =>
  inWorld({}, async (world) => {
    const [awa, ben] = await Promise.all([world.person('Awa'), world.person('Ben')]);
    const { page } = awa;
    const message = field(page, 'Message');
    const writes = (text: string) =>
      page.waitForFunction((text) => (document.activeElement as HTMLTextAreaElement | null)?.value === text, text);
    await findByNumber(page, ben.number, 'Ben');
    // Half of a screen is a narrow window, but has a keyboard too.
    await message.and(page.locator(':focus')).waitFor();
    await send(page, 'Mangoes from Njombe');

    // After widening the window the open chat is beside the list, and its input field has the focus.
    await page.setViewportSize(WIDE);
    await link(page, 'Calls').waitFor();
    assert.equal(await page.getByRole('tablist').count(), 0);
    await writes('');

    // Message text can be selected, and hovering shows the menu button.
    await bubble(page, 'Mangoes from Njombe')
      .getByText('Mangoes')
      .first()
      .dblclick({ position: { x: 20, y: 12 } });
    assert.equal(await page.evaluate(() => String(getSelection()).trim()), 'Mangoes');
    await bubble(page, 'Mangoes from Njombe').hover();
    await button(page, 'Message options').click();
    await page.getByRole('menuitem', { name: 'Reply', exact: true }).click();
    await page.getByRole('dialog').waitFor({ state: 'detached' });

    // The draft and the quoted message survive resizing the window, and the chat survives a reload.
    await button(page, 'Cancel').waitFor();
    await message.fill('How many');
    for (const size of [NARROW, WIDE]) {
      await page.setViewportSize(size);
      await link(page, 'Calls').waitFor({ state: size === WIDE ? 'visible' : 'detached' });
      await button(page, 'Cancel').waitFor();
      assert.equal(await message.inputValue(), 'How many');
    }
    await page.reload();
    await writes('How many');
    await page.keyboard.press('Escape');
    await page.getByRole('heading', { name: 'Select a chat' }).waitFor();
    // The field also has the focus after a press on the row of the chat that is already open.
    for (const _ of ['closed', 'open']) {
      await page.getByRole('button', { name: /^Ben/ }).first().click();
      await writes('How many');
    }
    // Going back from a screen that was opened right after the chat doesn't close the chat.
    await press(page, 'New chat');
    await page.getByRole('heading', { name: 'New chat', exact: true }).waitFor();
    await page.waitForTimeout(1200);
    await press(page, 'Back');
    await writes('How many');
    await page.keyboard.type('?');
    await page.keyboard.press('Enter');
    await bubble(page, 'How many?').waitFor();

    // The text of an edited message survives resizing, too.
    await bubble(page, 'How many?').hover();
    await button(page, 'Message options').last().click();
    await page.getByRole('menuitem', { name: 'Edit', exact: true }).click();
    await writes('How many?');
    await message.fill('How many crates');
    for (const size of [NARROW, WIDE]) {
      await page.setViewportSize(size);
      await link(page, 'Calls').waitFor({ state: size === WIDE ? 'visible' : 'detached' });
      await writes('How many crates');
    }
    await page.keyboard.press('Enter');
    await bubble(page, 'How many crates').waitFor();

    // Picked photos exist only in their window, so the chat doesn't move until they are sent.
    for (const size of [NARROW, WIDE]) {
      const caption = `Sent from ${size.width} points`;
      await pickPhoto(page, readFileSync('public/icon.png'), caption);
      await page.setViewportSize(size);
      await page.waitForFunction(() => {
        const picture = document.querySelector('[role=dialog] img');
        return picture && picture.clientWidth > 390 === innerWidth > 390;
      });
      await press(page.getByRole('dialog'), 'Send');
      await link(page, 'Calls').waitFor({ state: size === WIDE ? 'visible' : 'detached' });
      await waitForPhoto(page, caption);
    }

    // Menus open next to the button.
    const more = button(page, 'More options');
    await more.click();
    const [pressed, menu] = await Promise.all([
      more.boundingBox(),
      page.getByRole('dialog').getByRole('button').first().boundingBox(),
    ]);
    assert.ok(Math.abs(menu!.y - pressed!.y) < 120, `${pressed!.y} ${menu!.y}`);
    await page.keyboard.press('Escape');
    await page.getByRole('dialog').waitFor({ state: 'detached' });

    // The settings are beside their list, and Escape never discards unsaved text.
    await link(page, 'Me').click();
    await link(page, 'Privacy').click();
    await page.getByRole('switch', { name: /^Read receipts/ }).waitFor();
    assert.equal(await button(page, 'Back').count(), 0);
    await link(page, 'Edit profile').click();
    await field(page, 'Your name').fill('Awa Ngono');
    await page.keyboard.press('Escape');
    await page.keyboard.press('Escape');
    assert.equal(await field(page, 'Your name').inputValue(), 'Awa Ngono');
    await link(page, 'Blocked contacts').click();
    await page.getByRole('heading', { name: 'Blocked contacts' }).waitFor();
    await page.keyboard.press('Escape');
    await button(page, /^Log out/).waitFor();
    for (const size of [NARROW, WIDE]) {
      await page.setViewportSize(size);
      await link(page, 'Calls')
        .first()
        .waitFor({ state: size === WIDE ? 'visible' : 'detached' });
      assert.equal(await field(page, 'Your name').inputValue(), 'Awa Ngono');
    }
    const settings = page.getByRole('navigation', { name: 'Me' });
    await field(settings, 'Search settings').fill('ticks');
    await button(settings, /^Read receipts/).waitFor();

    // Nothing in the tab tells the next person which chat was open.
    await button(page, /^Log out/).click();
    await button(page, 'Get started').waitFor();
    assert.equal(await page.evaluate(() => sessionStorage.getItem('openChat')), null);
    assert.deepEqual(awa.errors, []);
  }));

test('A chat that was just found stays open beside the list, however late the browser goes back from the search', () =>
  inWorld({}, async (world) => {
    const before = async (page: Page) => {
      await page.addInitScript(() => {
        const go = history.go.bind(history);
        history.go = (steps) => void setTimeout(go, 1500, steps);
      });
    };
    const [{ page }, ben] = await Promise.all([world.person('Awa', { before }), world.person('Ben')]);
    await page.setViewportSize(WIDE);
    await findByNumber(page, ben.number, 'Ben');
    await page.waitForFunction(() => location.pathname === '/chats');
    // The app may react to the move a moment later.
    await page.waitForTimeout(1200);
    await send(page, 'Mangoes from Njombe');
    // The browser's Back closes the chat first.
    await page.evaluate(() => history.back());
    await page.getByRole('heading', { name: 'Select a chat' }).waitFor();
    assert.equal(new URL(page.url()).pathname, '/chats');
  }));
