/*
 * Plays one long story with three people in which each part builds on the one before. Awa meets
 * Bih and Cam, posts a photo to a group with Bih, then a text and a voice status outside it. Cam
 * and Bih open these on their own pages, and Awa's page finally shows what they left behind:
 * views, a reaction and a reply in the chat. The helpers poll for states that no element
 * announces, such as a paused animation, or act inside the page where a round trip would take too
 * long.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { Locator, Page } from 'playwright-core';
import { button, field, press, saveScreenshot } from './screen.ts';
import { bubble, findByNumber, leaveChat, newGroup, openChat } from './steps.ts';
import { inWorld } from './world.ts';

const says = (page: Page, text: string) => page.getByText(text, { exact: true }).first();
/**
 * Gives the tab without pressing it, because its return is also the sign that posting has ended.
 */
const discover = (page: Page) => page.getByRole('tab', { name: 'Discover' });
/** Waits for an alert and closes it. */
async function told(page: Page, text: string): Promise<void> {
  const notice = page.getByRole('alert').filter({ hasText: text });
  await notice.getByRole('button', { name: 'OK' }).click();
  // Until the old alert is gone, it could cover the next button.
  await notice.waitFor({ state: 'detached' });
}

/** Whether the progress bar of the open status is running. */
const moves = (status: Locator): Promise<boolean> =>
  status.evaluate(() => document.getAnimations().some(({ playState }) => playState === 'running'));

/**
 * Polls up to 100 times with pauses of 50 ms, so for about five seconds plus the checks
 * themselves. The condition is asked once more at the end, so it has to be a state that lasts, not
 * a brief flash.
 */
async function until(what: () => Promise<boolean>): Promise<void> {
  for (let tries = 0; !(await what()) && tries < 100; tries++) await new Promise((resolve) => setTimeout(resolve, 50));
  assert.ok(await what());
}

/** Ends a recording as soon as it has begun. A busy test would be too slow for that. */
async function recordNothing(page: Page): Promise<void> {
  await page.evaluate(() => {
    // Must be in place before the press below, since an observer reports later changes and not
    // what is already there.
    new MutationObserver((_, observer) => {
      const stop = document.querySelector<HTMLElement>('[aria-label="Tap to stop"]');
      if (!stop) return;
      // Comes before the click, so that changes caused by the click can't lead to a second one.
      observer.disconnect();
      stop.click();
    }).observe(document.body, { childList: true, subtree: true });
  });
  await press(page, 'Tap to start recording');
}

async function record(page: Page, ms: number): Promise<void> {
  await press(page, 'Tap to start recording');
  // The time counts from here, so a slow start doesn't shorten the recording.
  await button(page, 'Tap to stop').waitFor();
  await page.waitForTimeout(ms);
  await press(page, 'Tap to stop');
}

test(
  'text, voice and photo statuses get views, replies and reactions, and disappear when their author deletes them',
  { timeout: 240_000 },
  () =>
    inWorld({}, async (world) => {
      const [awa, bih, cam] = await Promise.all([
        world.person('Awa', { allows: ['microphone'] }),
        world.person('Bih'),
        world.person('Cam'),
      ]);
      for (const { number, name } of [bih, cam]) {
        await findByNumber(awa.page, number, name);
        await leaveChat(awa.page);
      }

      await newGroup(awa.page, 'Market women', ['Bih']);
      await press(awa.page, /^Market women/);
      await press(awa.page, /^Group status/);
      // Listens before the press, or the event could fire while nobody waits for it.
      const choosing = awa.page.waitForEvent('filechooser');
      await press(awa.page, 'Photo or video');
      const buffer = await cam.page.screenshot({ type: 'jpeg' });
      await (await choosing).setFiles({ name: 'a.jpg', mimeType: 'image/jpeg', buffer });
      await field(awa.page, 'Add a caption…').fill('New stand');
      await awa.page.getByRole('dialog').getByRole('button', { name: 'Send', exact: true }).click();
      // Sending leads back to the group info, so two steps back follow: to the chat, then to the
      // list.
      await awa.page.getByRole('heading', { name: 'Group info' }).waitFor();
      await press(awa.page, 'Back');
      await leaveChat(awa.page);

      await discover(awa.page).click();
      await press(awa.page, 'Text status');
      await field(awa.page, 'Type a status').fill('  Plantains are half price until noon  ');
      await saveScreenshot(awa.page, 'text');
      await press(awa.page, 'Send');
      await press(awa.page, 'Voice status');
      await recordNothing(awa.page);
      await told(awa.page, 'That was too short. Try again.');
      await record(awa.page, 3000);
      await saveScreenshot(awa.page, 'voice');
      await press(awa.page, 'Post');
      await discover(awa.page).waitFor();

      await discover(cam.page).click();
      await button(cam.page, 'Awa').waitFor();
      // `count` doesn't wait. Awa's entry has to be there first, or an empty list that is still
      // loading would pass. Cam isn't in the group.
      assert.equal(await button(cam.page, 'Market women').count(), 0);
      // Makes the reply fail on its way, to show that the typed text stays in the field. Cam sends
      // nothing afterwards, so the route can remain.
      await cam.page.route('**/start_direct_chat*', (route) => route.abort());
      await press(cam.page, 'Awa');
      await field(cam.page, 'Reply…').fill('On my way');
      await press(cam.page, 'Send');
      await told(cam.page, "That didn't work.");
      assert.equal(await field(cam.page, 'Reply…').inputValue(), 'On my way');

      await discover(bih.page).click();
      await press(bih.page, 'Market women');
      await says(bih.page, 'New stand').waitFor();
      await press(bih.page, '👏');
      assert.equal(await field(bih.page, 'Reply…').count(), 0);
      await press(bih.page, 'Back');

      await press(bih.page, 'Awa');
      const words = says(bih.page, 'Plantains are half price until noon');
      await words.waitFor();
      // The bar has to run first. Otherwise the check for a pause could pass before the bar has
      // even started.
      await until(() => moves(words));
      const { x, y } = (await words.boundingBox())!;
      await bih.page.mouse.move(x + 200, y);
      await bih.page.mouse.down();
      await until(async () => !(await moves(words)));
      await bih.page.waitForTimeout(400);
      await bih.page.mouse.up();
      // Letting go must resume the same status: `words` has to be on the screen still, not the
      // next status.
      await until(() => moves(words));
      await field(bih.page, 'Reply…').fill('Keep me two bunches');
      // Writing a reply pauses the bar as well, without the mouse being held.
      await until(async () => !(await moves(words)));
      await saveScreenshot(bih.page, 'viewer');
      await press(bih.page, 'Send');
      await told(bih.page, 'Reply sent');
      await bih.page.keyboard.press('ArrowRight');
      await bih.page.getByRole('img', { name: 'Voice message' }).waitFor();
      await press(bih.page, 'Share');
      await press(bih.page, 'Send to friends');
      await bih.page.getByRole('checkbox', { name: 'Awa' }).click();
      await press(bih.page, 'Send');
      await bubble(bih.page, '🎤 Voice message').waitFor();

      await press(awa.page, 'My status');
      // Cam and Bih make two. Cam's view counts although the reply failed.
      await press(awa.page, 'Viewed by 2');
      await awa.page.getByRole('dialog').getByText('Bih').waitFor();
      await saveScreenshot(awa.page, 'viewers');
      await awa.page.keyboard.press('Escape');
      for (const left of ['Plantains are half price until noon', '']) {
        await press(awa.page, 'Delete');
        await awa.page.getByRole('alert').getByRole('button', { name: 'Delete' }).click();
        // Waits for the first status to go, so that the next round deletes the voice status that
        // follows it.
        if (left) await says(awa.page, left).waitFor({ state: 'detached' });
      }
      await press(awa.page, 'Market women');
      await press(awa.page, 'Viewed by 1');
      await awa.page.getByRole('dialog').getByText('👏  Bih').waitFor();
      await awa.page.keyboard.press('Escape');
      await press(awa.page, 'Back');

      await awa.page.getByRole('tab', { name: /^Chats/ }).click();
      await openChat(awa.page, 'Bih');
      // The reply still quotes the status, which has been deleted by now.
      const answer = awa.page.getByRole('group').filter({ hasText: 'Keep me two bunches' });
      await answer.getByText('Plantains are half price until noon', { exact: true }).waitFor();
      await saveScreenshot(awa.page, 'answer');
      assert.deepEqual([awa.errors, bih.errors, cam.errors], [[], [], []]);
    }),
);
