/*
 * Follows Ada's statuses mainly through the ring around an avatar, which tells how many there are
 * and how many are unseen. Ada posts a photo and a recorded video, Ben opens the first, and Ada
 * excludes Ben while offline before posting a text. The counts grow from step to step, so the
 * order matters. At the end a response is lost and the page closed, to show that sending the same
 * text again doesn't post it twice.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { Page } from 'playwright-core';
import { button, press, saveScreenshot } from './screen.ts';
import { asker, findByNumber, leaveChat } from './steps.ts';
import { inWorld } from './world.ts';

const discover = (page: Page) => page.getByRole('tab', { name: 'Discover' }).click();

/** A short video, recorded by the browser. */
const film = async (page: Page): Promise<Buffer> =>
  Buffer.from(
    await page.evaluate(async () => {
      const canvas = Object.assign(document.createElement('canvas'), { width: 320, height: 240 });
      const pen = canvas.getContext('2d')!;
      const recorder = new MediaRecorder(canvas.captureStream(25), { mimeType: 'video/webm' });
      const pieces: Blob[] = [];
      // Without an interval passed to `start`, the data comes when the recorder stops, just before
      // `onstop`. Waiting for `ended` therefore means that `pieces` is complete.
      recorder.ondataavailable = ({ data }) => pieces.push(data);
      const ended = new Promise((resolve) => {
        recorder.onstop = resolve;
      });
      recorder.start();
      // Recording runs in real time: 25 frames of 40 ms give about one second. The hue moves by 14
      // degrees per frame, from 0 to 336, so the canvas changes each time.
      for (let frame = 0; frame < 25; frame++) {
        pen.fillStyle = `hsl(${frame * 14} 60% 50%)`;
        pen.fillRect(0, 0, 320, 240);
        await new Promise((resolve) => setTimeout(resolve, 40));
      }
      recorder.stop();
      await ended;
      // A Blob can't travel from the browser to Node, so the bytes go as a plain array of numbers.
      return [...new Uint8Array(await new Blob(pieces).arrayBuffer())];
    }),
  );

interface Medium {
  name: string;
  mimeType: string;
  buffer: Buffer;
}
async function post(page: Page, medium: Medium, caption: string): Promise<void> {
  const choosing = page.waitForEvent('filechooser');
  await press(page, 'Photo or video status');
  await (await choosing).setFiles(medium);
  await page.getByRole('textbox', { name: 'Add a caption…' }).fill(caption);
  // The line may be gone before a busy test looks for it, so the page itself watches.
  await Promise.all([
    page.waitForFunction(() => /Sending your status… \d+%/.test(document.body.textContent)),
    press(page.getByRole('dialog'), 'Send'),
  ]);
  // Makes sense after the line has been seen. Before that, waiting for its absence would succeed
  // at once.
  await page.getByText(/^Sending your status…/).waitFor({ state: 'detached' });
}

/** Number of seen and unseen segments in the ring around a person's avatar. */
async function ring(page: Page, name: string): Promise<string> {
  // A circle's dash list has two numbers per segment and two more: six numbers give (6 - 2) / 2 =
  // 2 segments. With no circles yet the result is an empty text, which `ringIs` polls past.
  const dashes = await button(page, name)
    .locator('circle')
    .evaluateAll((circles) =>
      circles.map((circle) => [
        circle.getAttribute('stroke'),
        (circle.getAttribute('stroke-dasharray')!.split(/[ ,]+/).length - 2) / 2,
      ]),
    );
  return dashes.map(([colour, count]) => `${colour === '#B2432A' ? 'new' : 'seen'} ${count}`).join(', ');
}
async function ringIs(page: Page, name: string, expected: string): Promise<void> {
  // Tries for about five seconds. The assertion then reads the ring again, so a failure shows what
  // it really was.
  for (let tries = 0; (await ring(page, name)) !== expected && tries < 100; tries++) {
    await page.waitForTimeout(50);
  }
  assert.equal(await ring(page, name), expected);
}

test(
  'photo and video statuses reach friends, and a person excluded while offline sees no new ones',
  {
    timeout: 300_000,
  },
  () =>
    inWorld({}, async (world) => {
      const [ada, ben, cleo] = await Promise.all([world.person('Ada'), world.person('Ben'), world.person('Cleo')]);
      for (const friend of [ben, cleo]) {
        await findByNumber(ada.page, friend.number, friend.name);
        await leaveChat(ada.page);
      }
      await discover(ada.page);
      await button(ada.page, 'My status').waitFor();
      await saveScreenshot(ada.page, 'discover-empty');
      const photo = { name: 'a.jpg', mimeType: 'image/jpeg', buffer: await ben.page.screenshot({ type: 'jpeg' }) };
      await post(ada.page, photo, 'Good morning');
      // A person's own statuses count as seen from the start.
      await ringIs(ada.page, 'My status', 'seen 1');
      await post(ada.page, { name: 'a.webm', mimeType: 'video/webm', buffer: await film(ada.page) }, 'Waves');
      await ringIs(ada.page, 'My status', 'seen 2');
      await saveScreenshot(ada.page, 'discover-own');

      await discover(ben.page);
      await ringIs(ben.page, 'Ada', 'new 2');
      await saveScreenshot(ben.page, 'discover-new');
      await press(ben.page, 'Ada');
      await ben.page.getByText('Good morning', { exact: true }).waitFor();
      // The caption may come before the picture. The width keeps small images from counting as the
      // photo.
      await ben.page.waitForFunction(() =>
        [...document.images].some(({ complete, naturalWidth }) => complete && naturalWidth > 200),
      );
      await saveScreenshot(ben.page, 'viewer');
      await press(ben.page, 'Back');
      // Ben went back after the photo, so the video is still new.
      await ringIs(ben.page, 'Ada', 'seen 1, new 1');

      await press(ada.page, 'Who sees my status');
      await ada.page.getByRole('radio', { name: 'My contacts', exact: true }).waitFor();
      await ada.context.setOffline(true);
      await ada.page.getByRole('radio', { name: 'My contacts except…' }).click();
      await ada.page.getByRole('checkbox', { name: 'Ben' }).click();
      await ada.page.getByRole('checkbox', { name: 'Ben', checked: true }).waitFor();
      await saveScreenshot(ada.page, 'privacy');
      await press(ada.page, 'Back');
      await ada.context.setOffline(false);
      await press(ada.page, 'Text status');
      await ada.page.getByRole('textbox', { name: 'Type a status' }).fill('Not for Ben');
      await press(ada.page, 'Send');
      await ringIs(ada.page, 'My status', 'seen 3');

      await discover(cleo.page);
      // Cleo's third segment proves that the text has been published. Without this, Ben's
      // unchanged ring could just mean that it hadn't arrived yet.
      await ringIs(cleo.page, 'Ada', 'new 3');
      await ben.page.getByRole('tab', { name: /^Chats/ }).click();
      await discover(ben.page);
      await ringIs(ben.page, 'Ada', 'seen 1, new 1');

      // The response is lost, and the app is closed before Ada sends the text again.
      const isPosted = new Promise<void>((posted) =>
        ada.page.route(/status_audience/, (route) => route.fetch().then(() => posted())),
      );
      await press(ada.page, 'Text status');
      await ada.page.getByRole('textbox', { name: 'Type a status' }).fill('Soup at six');
      await press(ada.page, 'Send');
      // The backend has answered by now, but the route never passes the answer on, so the app
      // can't know that the text was posted.
      await isPosted;
      await ada.page.close();
      // Has to listen before the app opens, because it takes the address and headers from the
      // app's own requests.
      const ask = asker(ada);
      await ada.openApp();
      await discover(ada.page);
      await press(ada.page, 'Text status');
      // Nothing is typed here: the app has kept the text as a draft. The route belonged to the
      // closed page, so this response gets through.
      await press(ada.page, 'Send');
      await ada.page.getByRole('textbox', { name: 'Type a status' }).waitFor({ state: 'detached' });
      // Photo, video and two texts make four. A second copy of the last text would make five.
      assert.equal((await ask('rpc/status_feed', {})).length, 4);
      assert.deepEqual([ada.errors, ben.errors, cleo.errors], [[], [], []]);
    }),
);
