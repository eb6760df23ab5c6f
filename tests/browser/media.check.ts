/**
 * Media in a real browser with the real backend: picking, processing, and uploads that survive a closed page.
 * Run: node scripts/run-tests.mjs tests/browser/media.check.ts
 */
import assert from 'node:assert/strict';
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { after, before, test } from 'node:test';
import { type Browser, chromium, type Page } from 'playwright-core';
import { type TestBackend, testBackend } from '../backend/harness';
import { pageScript } from '../pageScript';
import type * as Facilities from './media.page';

declare const facilities: typeof Facilities;

/**
 * A temporary folder plays the part of the built app. It holds one page, whose script puts the
 * exports of `media.page.ts` within reach as `facilities`.
 */
const site = mkdtempSync(join(tmpdir(), 'ruzuvavi-media-'));
let browser: Browser;
let backend: TestBackend;

before(async () => {
  writeFileSync(join(site, 'index.html'), '<!doctype html><script src="/page.js"></script>');
  writeFileSync(join(site, 'page.js'), await pageScript('tests/browser/media.page.ts'));
  // The same code that `signUp` enters later.
  process.env.TEST_CODE = '123456';
  backend = await testBackend({ app: site });
  browser = await chromium.launch({ executablePath: '/usr/bin/chromium', args: ['--no-sandbox'] });
});

// `before` may have failed halfway, so the browser and the backend may be unset here.
after(async () => {
  await browser?.close();
  await backend?.close();
  rmSync(site, { recursive: true, force: true });
});

/**
 * Needed after every load, because a new page keeps nothing in memory. The stored items are opened
 * before the session starts.
 */
async function start(page: Page) {
  await page.goto(backend.url);
  await page.evaluate(async () => {
    await facilities.secureItems.open();
    facilities.startSession();
  });
}

/**
 * Each person gets a browser context, and with it separate storage, so that two of them can be
 * signed in within one browser.
 */
async function signUp(name: string): Promise<[page: Page, id: string]> {
  const page = await (await browser.newContext()).newPage();
  await start(page);
  // The random part lies between 10,000,000 and 89,999,999 and so has eight digits in every case.
  const phone = `+2376${Math.floor(1e7 + Math.random() * 8e7)}`;
  const id = await page.evaluate(
    async ([name, phone]) => {
      await facilities.requestCode(phone);
      await facilities.verifyCode('123456');
      await facilities.saveProfile(name);
      return facilities.session.get().user!.id;
    },
    [name, phone] as const,
  );
  return [page, id];
}

test('an upload of 40 MB resumes after the page was closed, and the receiver downloads it only once', async () => {
  const [[awa], [ben, benId]] = await Promise.all([signUp('Awa'), signUp('Ben')]);
  const sent: string[] = [];
  // Notes the last three characters of each upload address in the order of sending: 'bin' for the
  // first part, then '.p1' and '.p2'.
  awa.on('request', (request) => {
    if (request.method() === 'POST' && request.url().includes('/chat-media/')) sent.push(request.url().slice(-3));
  });
  // Waits from before the upload starts, so that the reload can't slip by unnoticed.
  const reloaded = awa.waitForEvent('load');
  const started = awa.evaluate(async (benId) => {
    const { files, lockForUpload, startChat, uploadFileParts } = facilities;
    const video = files.join(files.documentFolder, 'video');
    // `getRandomValues` fills at most 65,536 bytes per call, so 640 blocks make up the 41,943,040
    // bytes.
    const blocks = Array.from({ length: 640 }, () => crypto.getRandomValues(new Uint8Array(65_536)));
    await files.writeBytes(video, new Uint8Array(await new Blob(blocks).arrayBuffer()));
    const locked = await lockForUpload(video, files.join(files.documentFolder, 'job'));
    const chat = await startChat(benId);
    // Holds back the response to part 1. A fast machine could otherwise finish the upload before the page has closed.
    const { upload } = files;
    files.upload = (uri, url, options) =>
      url.endsWith('.p1') ? new Promise(() => upload(uri, url, options).catch(() => {})) : upload(uri, url, options);
    await uploadFileParts(chat, locked.uri, 'video/mp4', {
      locked: true,
      workDir: files.join(files.documentFolder, 'job', 'parts'),
      // The reload wipes all variables. What the second run needs to go on, which is the chat, the
      // locked file and the plan, therefore goes to `localStorage` as soon as the plan exists.
      onPlan: (plan) => localStorage.setItem('job', JSON.stringify({ chat, locked, plan })),
      onProgress: (done) => done > 0.5 && location.reload(),
    });
  }, benId);
  // The reload destroys the page in which the call was running, so the call has to fail. If it
  // succeeded, the upload would have finished before the interruption, and the test would prove
  // nothing.
  await assert.rejects(started);
  await reloaded;
  // `splice(0)` also empties the list, so the later comparison sees only what was sent after the
  // reload.
  assert.deepEqual(sent.splice(0), ['bin', '.p1']);

  await start(awa);
  const { stored, key, hash } = await awa.evaluate(async () => {
    const { files, uploadFileParts } = facilities;
    const { chat, locked, plan } = JSON.parse(localStorage.getItem('job')!);
    // Goes on with the stored plan. Part 1 is sent again because its response never reached the
    // first run, while the first part, 'bin', is not.
    const stored = await uploadFileParts(chat, locked.uri, 'video/mp4', { locked: true, plan, onPlan() {} });
    const bytes = await files.readBytes(files.join(files.documentFolder, 'video'));
    // The hash stands in for the 40 MB, which then needn't travel from the page to the test. It is
    // taken from the file as it was before locking.
    const hash = [...new Uint8Array(await crypto.subtle.digest('SHA-256', bytes as BufferSource))].join();
    return { stored, key: locked.key as string, hash };
  });
  assert.deepEqual([sent, stored.parts], [['.p1', '.p2'], 3]);

  let asked = 0;
  ben.on('request', (request) => {
    if (request.url().includes('/storage/')) asked++;
  });
  // Fetches the video as the receiver does and returns its hash in the same form as the sender's,
  // a list of 32 numbers.
  const look = () =>
    ben.evaluate(
      async ([{ path, parts }, key]) => {
        const uri = await facilities.mediaSource(path, key, 'mp4', parts);
        const bytes = await facilities.files.readBytes(uri);
        return [...new Uint8Array(await crypto.subtle.digest('SHA-256', bytes as BufferSource))].join();
      },
      [stored, key] as const,
    );
  assert.equal(await look(), hash);
  assert.ok(asked > 0);
  // Loading the page anew drops whatever was in memory. The second look can do without requests
  // only if the first one left the file in the browser's storage. The counter is reset after the
  // start, whose own requests don't matter.
  await start(ben);
  asked = 0;
  assert.equal(await look(), hash);
  assert.equal(asked, 0);
});

/** Adds the metadata of a phone's camera: an orientation that requires rotating, and the location. */
function withNotes(jpeg: Buffer): Buffer {
  const place = Buffer.from('taken at 4.05 N 9.70 E\0');
  // A header of 8 bytes, the number of entries in 2, two entries of 12 bytes each, and 4 bytes
  // that stay zero: 38 in all.
  const notes = Buffer.alloc(8 + 2 + 24 + 4);
  notes.write('II*\0\x08\0\0\0', 'latin1');
  notes.writeUInt16LE(2, 8);
  // Writes one entry of 12 bytes, so the second one starts at 10 + 12 = 22. The numbers are
  // little-endian, as 'II' in the header announces.
  const entry = (at: number, tag: number, type: number, count: number, value: number) => {
    notes.writeUInt16LE(tag, at);
    notes.writeUInt16LE(type, at + 2);
    notes.writeUInt32LE(count, at + 4);
    notes.writeUInt32LE(value, at + 8);
  };
  // The text is too long for the entry, which therefore holds its position, counted from the start
  // of `notes`. `place` follows directly behind, so that position is 38, the length of `notes`.
  entry(10, 0x010e, 2, place.length, notes.length);
  // This is the orientation. It makes the photo of 2400 × 1800 count as 1800 × 2400, with its left
  // side on top.
  entry(22, 0x0112, 3, 1, 6);
  const content = Buffer.concat([Buffer.from('Exif\0\0'), notes, place]);
  const head = Buffer.from([0xff, 0xe1, 0, 0]);
  // The length includes its own two bytes but not the two before them: 6 + 38 + 23 bytes of
  // content give 69.
  head.writeUInt16BE(content.length + 2, 2);
  // The metadata goes directly behind the first two bytes, which mark the start of a JPEG.
  return Buffer.concat([jpeg.subarray(0, 2), head, content, jpeg.subarray(2)]);
}

test('picked media have their size, length and a preview, and photos are rotated, resized and stripped of their location', async () => {
  const page = await (await browser.newContext()).newPage();
  await start(page);
  const [jpeg, webm] = await page.evaluate(async () => {
    const canvas = document.createElement('canvas');
    [canvas.width, canvas.height] = [2400, 1800];
    const context = canvas.getContext('2d')!;
    // The left half of the photo is red and the right half blue, so its colours tell whether it
    // was rotated. On the smaller canvas of the video, the red area covers everything.
    const paint = () => {
      context.fillStyle = 'red';
      context.fillRect(0, 0, 1200, 1800);
      context.fillStyle = 'blue';
      context.fillRect(1200, 0, 1200, 1800);
    };
    paint();
    const photo = await new Promise<Blob | null>((done) => canvas.toBlob(done, 'image/jpeg'));
    [canvas.width, canvas.height] = [640, 360];
    // The stream gets a new frame only when something is drawn, so the canvas is painted again and
    // again while recording.
    const painting = setInterval(paint, 30);
    const recorder = new MediaRecorder(canvas.captureStream());
    const video = new Promise<Blob>((done) => {
      recorder.ondataavailable = ({ data }) => done(data);
    });
    // Started without an interval, the recorder delivers everything in a single piece after
    // `stop`.
    recorder.start();
    setTimeout(() => recorder.stop(), 1500);
    const blobs = [photo!, await video];
    clearInterval(painting);
    return Promise.all(blobs.map(async (blob) => [...new Uint8Array(await blob.arrayBuffer())]));
  });
  const gif = Buffer.from('R0lGODlhAQABAIAAAAAAAP///yH5BAEAAAAALAAAAAABAAEAAAIBRAA7', 'base64');

  const drawn = Buffer.from('<svg xmlns="http://www.w3.org/2000/svg"/>');

  const choosing = page.waitForEvent('filechooser');
  // Not awaited yet, because the call can't finish before the files are handed to the chooser
  // below.
  const picking = page.evaluate(async () => {
    const items = await facilities.pickMedia('library');
    if (items === 'cancelled') throw new Error(items);
    const imageAt = async (uri: string) => {
      const blob = await (await fetch(uri)).blob();
      const bitmap = await createImageBitmap(blob);
      const canvas = new OffscreenCanvas(bitmap.width, bitmap.height).getContext('2d')!;
      canvas.drawImage(bitmap, 0, 0);
      // Looks at a pixel in the middle of the upper edge. It is red if the photo was rotated,
      // since the left half is then on top, and blue if it was not.
      const [red, , blue] = canvas.getImageData(bitmap.width / 2, 10, 1, 1).data;
      // Latin-1 turns every byte into one character, so text can be searched for in binary data.
      const notes = /Exif|taken/.test(new TextDecoder('latin1').decode(await blob.arrayBuffer()));
      return { width: bitmap.width, height: bitmap.height, top: red! > blue! ? 'red' : 'blue', notes };
    };
    const [photo, animated, video] = items;
    return {
      items: items.map(({ uri, thumbUri, ...rest }) => rest),
      sent: await imageAt((await facilities.preparePhoto(photo!)).uri),
      sameGif: (await facilities.preparePhoto(animated!)) === animated,
      still: await imageAt(video!.thumbUri!),
    };
  });
  await (await choosing).setFiles([
    { name: 'photo.jpg', mimeType: 'image/jpeg', buffer: withNotes(Buffer.from(jpeg!)) },
    { name: 'moving.gif', mimeType: 'image/gif', buffer: gif },
    { name: 'clip.webm', mimeType: 'video/webm', buffer: Buffer.from(webm!) },
    { name: 'drawing.svg', mimeType: 'image/svg+xml', buffer: drawn },
  ]);
  const { items, ...made } = await picking;
  // The length of the recording varies a little, so it is taken out and checked against a range
  // around the 1500 ms.
  const [photo, animated, { durationMs = 0, ...video } = {}, drawing] = items;
  assert.deepEqual(photo, { kind: 'image', width: 1800, height: 2400 });
  assert.deepEqual(animated, { kind: 'image', width: 1, height: 1, gif: true, size: gif.length });
  assert.deepEqual(video, { kind: 'video', width: 640, height: 360, size: webm!.length });
  assert.ok(durationMs > 1000 && durationMs < 2500, `${durationMs} ms`);
  // A drawing in SVG counts as a file and not as a picture, although its type starts with
  // 'image/'.
  assert.deepEqual(drawing, { kind: 'file', name: 'drawing.svg', mime: 'image/svg+xml', size: drawn.length });
  // 1800 × 2400 shrinks by a third to 1200 × 1600. The GIF comes back as the very same object,
  // because processing it could cost the animation.
  assert.deepEqual(made, {
    sent: { width: 1200, height: 1600, top: 'red', notes: false },
    sameGif: true,
    still: { width: 640, height: 360, top: 'red', notes: false },
  });

  // Switches from the app's camera to the gallery and picks a square photo.
  const choosingFace = page.waitForEvent('filechooser');
  const face = page.evaluate(() => {
    facilities.setOwnCamera(async () => 'gallery');
    return facilities.pickPhoto('camera', 512);
  });
  await (await choosingFace).setFiles({ name: 'me', mimeType: 'image/jpeg', buffer: Buffer.from(jpeg!) });
  // The cast only satisfies the compiler. If `pickPhoto` returned a string, the comparison below
  // would fail.
  const { uri, ...square } = (await face) as Exclude<Awaited<typeof face>, string>;
  assert.deepEqual(square, { kind: 'image', width: 512, height: 512 });
});
