import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { Locator, Page } from 'playwright-core';
import { pageScript } from '../tests/pageScript.ts';
import type * as Film from './film.page.ts';
import { button, field } from './screen.ts';
import { findByNumber, leaveChat, openChat, send } from './steps.ts';
import { inWorld } from './world.ts';

declare const facilities: typeof Film;

const inWindow = (page: Page, name: string) => page.getByRole('dialog').getByRole('button', { name, exact: true });
const message = (page: Page, text: string | RegExp) => page.getByRole('group').filter({ hasText: text });

async function pick(page: Page, name: string, mimeType: string, buffer: Buffer): Promise<void> {
  await button(page, 'Send a photo').click();
  const choosing = page.waitForEvent('filechooser');
  await button(page, 'Photos & videos').click();
  await (await choosing).setFiles({ name, mimeType, buffer });
}

const PLACE = 'latitude 4.0511 longitude 9.7679';

/** A photo with a number drawn on it and a location in its metadata. */
async function photo(page: Page): Promise<Buffer> {
  const url = await page.evaluate(() => {
    const canvas = Object.assign(document.createElement('canvas'), { width: 900, height: 1200 });
    const brush = canvas.getContext('2d')!;
    const ground = brush.createLinearGradient(0, 0, 900, 1200);
    ground.addColorStop(0, '#2a7f62');
    ground.addColorStop(1, '#f2c45a');
    brush.fillStyle = ground;
    brush.fillRect(0, 0, 900, 1200);
    brush.fillStyle = '#8a3b2a';
    brush.fillRect(500, 700, 300, 300);
    brush.fillStyle = 'white';
    brush.font = '60px sans-serif';
    brush.fillText('PIN 4711', 300, 300);
    return canvas.toDataURL('image/jpeg', 0.95);
  });
  const jpeg = Buffer.from(url.split(',')[1]!, 'base64');
  const note = Buffer.concat([Buffer.from([0xff, 0xfe, 0, PLACE.length + 2]), Buffer.from(PLACE)]);
  return Buffer.concat([jpeg.subarray(0, 2), note, jpeg.subarray(2)]);
}

async function drag(page: Page, points: [x: number, y: number][]): Promise<void> {
  const [first, ...others] = points;
  await page.mouse.move(...first!);
  await page.mouse.down();
  for (const point of others) await page.mouse.move(...point, { steps: 4 });
  await page.mouse.up();
}

/** Percentage of small squares that differ between the two pictures. */
const difference = (picture: Locator, seen: Buffer) =>
  picture.evaluate(
    async (image: HTMLImageElement, url) => {
      const squares = (source: CanvasImageSource) => {
        const context = new OffscreenCanvas(45, 60).getContext('2d')!;
        context.imageSmoothingQuality = 'high';
        context.drawImage(source, 0, 0, 45, 60);
        return context.getImageData(0, 0, 45, 60).data;
      };
      const other = new Image();
      other.src = url;
      await Promise.all([image.decode(), other.decode()]);
      const [one, two] = [squares(image), squares(other)];
      return (100 * one.filter((value, at) => Math.abs(value - two[at]!) > 40).length) / one.length;
    },
    `data:image/png;base64,${seen.toString('base64')}`,
  );

/** Makes the next image export fail, or wait until `release()` is called. */
const nextPicture = (page: Page, fate: 'fails' | 'waits') =>
  page.evaluate((fate) => {
    const { prototype } = OffscreenCanvas;
    const { convertToBlob } = prototype;
    prototype.convertToBlob = async function (...how) {
      prototype.convertToBlob = convertToBlob;
      if (fate === 'fails') throw new Error('No memory is left');
      await new Promise((release) => Object.assign(window, { release }));
      return convertToBlob.apply(this, how);
    };
  }, fate);

test('photos and videos arrive as they were edited, and no larger than necessary', { timeout: 400_000 }, () =>
  inWorld({}, async (world) => {
    const [awaPhone, bihPhone] = [await world.person('Awa'), await world.person('Bih')];
    const [awa, bih] = [awaPhone.page, bihPhone.page];
    await awa.setViewportSize({ width: 360, height: 640 });
    await awa.route('**/rpc/media_limits', (route) => route.fulfill({ json: { media_video_max_seconds: 15 } }));
    await findByNumber(awa, bihPhone.number, 'Bih');
    await send(awa, 'Hello');
    await openChat(bih, 'Awa');

    // A text file with a photo's name and type.
    await field(awa, 'Message').fill('Wait for it');
    await pick(awa, 'holiday.jpg', 'image/jpeg', Buffer.from('no picture'));
    await awa.getByRole('alert').filter({ hasText: "Couldn't load this." }).waitFor();
    await button(awa, 'OK').click();
    assert.equal(await field(awa, 'Message').inputValue(), 'Wait for it');

    // A photo that is cropped, drawn on and labelled.
    await pick(awa, 'photo.jpg', 'image/jpeg', await photo(awa));
    await field(awa, 'Add a caption…').waitFor();
    const picture = awa.getByRole('dialog').locator('img');
    const boxOf = async () => (await picture.boundingBox())!;
    // The click waits until the window has slid in.
    await button(awa, 'Crop').click();
    const whole = await boxOf();
    await drag(awa, [
      [whole.x + 1, whole.y + whole.height - 1],
      [whole.x + whole.width * 0.2, whole.y + whole.height * 0.8],
    ]);
    const before = await picture.getAttribute('src');
    await button(awa, 'Crop').click();
    await awa.waitForFunction(
      (old) => document.querySelector('[role=dialog] img')?.getAttribute('src') !== old,
      before,
    );
    await button(awa, 'Draw').click();
    await awa.getByRole('radio', { name: 'Draw 2', exact: true }).click();
    const box = await boxOf();
    const [left, right] = [box.x + box.width * 0.1, box.x + box.width * 0.6];
    for (const y of [0.26, 0.28, 0.3]) {
      await drag(awa, [
        [left, box.y + box.height * y],
        [right, box.y + box.height * y],
      ]);
    }
    await button(awa, 'Undo').click();
    await button(awa, 'Add text').click();
    await field(awa, 'Add text').fill('Market day, come early');
    await awa.keyboard.press('Enter');
    const label = awa.getByRole('dialog').getByText('Market day, come early', { exact: true });
    const place = (await label.boundingBox())!;
    const middle = place.x + place.width / 2;
    await drag(awa, [
      [middle, place.y + 10],
      [middle, place.y + 90],
    ]);
    // Escape leaves the drawing tool but keeps the drawing.
    await button(awa, 'Draw').click();
    await awa.keyboard.press('Escape');
    await button(awa, 'Draw').and(awa.locator('[aria-pressed=false]')).waitFor();
    await awa.keyboard.press('Escape');
    await field(awa, 'Add a caption…').fill('See you there');
    const seen = await awa.screenshot({ clip: await boxOf() });
    // If the drawing can't be applied, the photo must not be sent without it: the drawing may hide something.
    await nextPicture(awa, 'fails');
    await inWindow(awa, 'Send').click();
    await awa.getByRole('alert').filter({ hasText: "That didn't work." }).waitFor();
    await button(awa, 'OK').click();
    await inWindow(awa, 'Send').click();
    const arrived = message(bih, 'See you there').locator('img').last();
    await arrived.waitFor();
    const changed = await difference(arrived, seen);
    assert.ok(changed < 3, `${changed} % of the picture arrived differently`);

    // Cancelling while the photo is still being exported sends nothing.
    await pick(awa, 'photo.jpg', 'image/jpeg', await photo(awa));
    await button(awa, 'Draw').click();
    // The drawing surface covers the picture.
    await picture.click({ force: true });
    await nextPicture(awa, 'waits');
    await inWindow(awa, 'Send').click();
    await awa.waitForFunction(() => 'release' in window);
    await button(awa, 'Cancel').click();
    await awa.evaluate(() => (window as unknown as { release(): void }).release());

    // A view-once photo, which must lose the location where it was taken.
    await pick(awa, 'photo.jpg', 'image/jpeg', await photo(awa));
    await awa.getByRole('switch', { name: 'View once', exact: true }).click();
    await inWindow(awa, 'Send').click();
    await bih.getByRole('button', { name: /^Photo, View once/ }).click();
    const once = bih.getByRole('dialog').locator('img');
    const bytes = await once.evaluate(async (image: HTMLImageElement) => (await fetch(image.src)).text());
    assert.ok(bytes.length > 1000 && !bytes.includes('latitude'));
    await inWindow(bih, 'Back').click();
    await bih.getByRole('button', { name: 'Photo, View once. Opened', exact: true }).waitFor();
    assert.equal(await message(bih, /./).count(), 3);

    // A long video in data saving mode, which must be compressed.
    await leaveChat(awa);
    await awa.getByRole('tab', { name: 'Me' }).click();
    await button(awa, /^Storage and data/).click();
    await awa.getByRole('radio', { name: /^Maximum data saving/ }).click();
    await button(awa, 'Back').click();
    await awa.getByRole('tab', { name: /^Chats/ }).click();
    const maker = await world.bare(await pageScript('e2e/film.page.ts'));
    const film = Buffer.from(await maker.evaluate(() => facilities.makeFilm(20)), 'base64');
    await openChat(awa, 'Bih');
    assert.equal(await field(awa, 'Message').inputValue(), 'Wait for it');
    await pick(awa, 'film.mp4', 'video/mp4', film);
    await awa.getByRole('slider', { name: 'Trim video' }).press('ArrowRight');
    await awa.getByText('0:01 – 0:16', { exact: true }).waitFor();
    await button(awa, 'Use this part').click();
    await awa.getByRole('progressbar').waitFor();
    await button(awa, 'Cancel').click();
    await button(awa, 'Use this part').click();
    await field(awa, 'Add a caption…').waitFor({ timeout: 60_000 });
    await inWindow(awa, 'Send').click();
    await button(bih, /^Video, 0:15/).click({ timeout: 60_000 });
    await bih.waitForFunction(() => {
      const video = document.querySelector('video') as
        | (HTMLVideoElement & { webkitAudioDecodedByteCount: number })
        | null;
      return video && video.videoHeight === 480 && video.webkitAudioDecodedByteCount > 0;
    });
    const size = await bih.evaluate(
      async () => (await (await fetch(document.querySelector('video')!.src)).blob()).size,
    );
    assert.ok(size < film.length / 4, `${size} of ${film.length} bytes`);
    assert.deepEqual([...awaPhone.errors, ...bihPhone.errors], []);
  }),
);
