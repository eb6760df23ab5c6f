/*
 * Takes photos, videos and round videos on one person's page and checks that they arrive and play
 * on the other's. `hold` imitates a finger with the mouse, and `sounding` reads the state of the
 * video elements in the page. The parts of the single test build on each other: they share one
 * chat, and the final count of round videos holds only if the cancelled one left nothing.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { Locator, Page } from 'playwright-core';
import { button, press, saveScreenshot } from './screen.ts';
import { chatLine, findByNumber, openChat, send } from './steps.ts';
import { inWorld } from './world.ts';

const field = (page: Page) => page.getByRole('textbox', { name: 'Message', exact: true });

async function openCamera(page: Page): Promise<void> {
  await press(page, 'Send a photo');
  await press(page, 'Camera');
}

/**
 * Matches the button only while it is enabled, so waiting for it also covers the time in which it
 * is shown but can't be used yet.
 */
const ready = (page: Page, name: string) => page.getByRole('button', { name, exact: true, disabled: false });

/** Presses and holds an element. Returns functions to slide the finger from there and to lift it. */
async function hold(page: Page, what: Locator) {
  // Waits until the element no longer moves.
  await what.hover();
  // The box is null for an invisible element, which the hover before has ruled out. That hover
  // also put the mouse on the centre, where it is pressed.
  const { x, y, width, height } = (await what.boundingBox())!;
  const [left, top] = [x + width / 2, y + height / 2];
  await page.mouse.down();
  return {
    // Offsets count from the centre, not from the last position: with the centre at 300, 700,
    // `slide(0, -90)` moves to 300, 610.
    slide: (dx: number, dy: number) => page.mouse.move(left + dx, top + dy),
    lift: () => page.mouse.up(),
  };
}

/** Waits until the round video being recorded has this length. */
const filmed = (page: Page, seconds: number) => page.getByText(`0:0${seconds} / 1:00`, { exact: true }).waitFor();

const rounds = (page: Page) => button(page, /^Video message, 0:0\d$/);

/** Waits until a video on the page plays with sound. */
const sounding = (page: Page) =>
  page.waitForFunction(() =>
    [...document.querySelectorAll('video')].some(
      ({ paused, muted, currentTime }) => !paused && !muted && currentTime > 0,
    ),
  );

test('photos, videos and round videos recorded in the app arrive and play', { timeout: 300_000 }, () =>
  inWorld({}, async (world) => {
    const allows = ['microphone', 'camera'];
    // Only Awa is granted devices. The last part needs Bih's camera to be refused.
    const [awa, bih] = await Promise.all([world.person('Awa', { allows }), world.person('Bih')]);
    await findByNumber(awa.page, bih.number, 'Bih');
    await send(awa.page, 'Look');
    await chatLine(bih.page, 'Awa').waitFor();
    await openChat(bih.page, 'Awa');

    await openCamera(awa.page);
    await ready(awa.page, 'Photo').waitFor();
    await saveScreenshot(awa.page, 'camera');
    await ready(awa.page, 'Photo').click();
    await saveScreenshot(awa.page, 'taken');
    await press(awa.page, 'Send');
    await button(bih.page, 'Photo').waitFor();

    await openCamera(awa.page);
    await awa.page.getByRole('radio', { name: 'Video' }).click();
    await ready(awa.page, 'Video').click();
    await awa.page.getByText('0:02 / 1:30').waitFor();
    await saveScreenshot(awa.page, 'filming');
    // The button that started the recording also stops it.
    await press(awa.page, 'Video');
    await press(awa.page, 'Send');
    await button(bih.page, /^Video, 0:0\d$/).click();
    await sounding(bih.page);
    await bih.page.getByRole('dialog').getByRole('button', { name: 'Back' }).click();

    // Recorded while the finger holds the button.
    await press(awa.page, 'Record a voice message');
    // A locator is looked up anew at each use, so this one serves all three recordings.
    const round = button(awa.page, 'Record a video message');
    let finger = await hold(awa.page, round);
    await filmed(awa.page, 2);
    await saveScreenshot(awa.page, 'round-held');
    await finger.lift();
    // Skips the message while it is marked busy. No `first()` is needed, as this is the only round
    // video so far.
    await rounds(bih.page).and(bih.page.locator(':not([aria-busy=true])')).click();
    await sounding(bih.page);
    await saveScreenshot(bih.page, 'round-playing');

    // Cancelled by sliding, which leaves no message.
    finger = await hold(awa.page, round);
    await filmed(awa.page, 1);
    // Far enough left to cancel, although the finger also moves up. Straight up, as below, locks
    // the recording instead.
    await finger.slide(-130, -100);
    await finger.lift();
    await field(awa.page).waitFor();

    // Recorded hands-free and previewed before sending.
    finger = await hold(awa.page, round);
    // The hint shows that recording has begun, so the slide isn't made too early.
    await awa.page.getByText('Slide to cancel').waitFor();
    await finger.slide(0, -90);
    await finger.lift();
    await filmed(awa.page, 2);
    await saveScreenshot(awa.page, 'round-locked');
    await press(awa.page, 'Stop and watch before sending');
    await sounding(awa.page);
    await saveScreenshot(awa.page, 'round-review');
    await press(awa.page, 'Send video message');
    await rounds(bih.page).nth(1).waitFor();
    // The held and the locked recording make two. A third would mean that the cancelled one was
    // sent.
    assert.equal(await rounds(awa.page).count(), 2);

    // A person who denies the camera permission keeps their draft.
    await field(bih.page).fill('Half a sen');
    await openCamera(bih.page);
    await bih.page.getByText('Ruzuvavi needs the camera to take photos.').waitFor();
    await saveScreenshot(bih.page, 'refused');
    await press(bih.page, 'Cancel');
    assert.equal(await field(bih.page).inputValue(), 'Half a sen');
    assert.deepEqual([...awa.errors, ...bih.errors, ...awa.alerts], []);
  }),
);
